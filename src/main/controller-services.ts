import { join } from 'node:path';
import { app } from 'electron';
import type { Service } from './devices/device-services.ts';
import { driveService } from './devices/firmware/drive-service.ts';
import { startUsbMonitoring, stopUsbMonitoring } from './devices/hot-plug.ts';
import { xinputHelper } from './devices/xinput-helper.ts';
import { persistActivities } from './drivers/activities.ts';
import { registerRawHidDrivers } from './hid/drivers.ts';
import { hidTransport } from './hid/protocol/hid-transport.ts';
import { nativeServices, registerNativeDrivers } from './sdk/drivers.ts';

persistActivities(join(app.getPath('userData'), 'begun.json'));
hidTransport.start();
registerRawHidDrivers();
registerNativeDrivers();

/**
 * The services that find, serve and update controllers. This file loads all drivers, so it is only imported when the
 * window is open.
 */
export const controllerServices: readonly Service[] = [
  { name: 'controllers', start: startUsbMonitoring, stop: stopUsbMonitoring },
  { name: 'gamepads of the system', start: xinputHelper.init, stop: () => undefined },
  driveService,
  ...nativeServices,
];
