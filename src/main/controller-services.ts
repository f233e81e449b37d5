import { join } from 'node:path';
import { app } from 'electron';
import type { Service } from './devices/device-services.ts';
import { driveService } from './devices/firmware/drive-service.ts';
import { startUsbMonitoring, stopUsbMonitoring } from './devices/hot-plug.ts';
import { xinputHelper } from './devices/xinput-helper.ts';
import { keepBegun } from './drivers/begun.ts';
import { registerRawHidDrivers } from './hid/drivers.ts';
import { hidTransport } from './hid/protocol/hid-transport.ts';
import { nativeServices, registerNativeDrivers } from './sdk/drivers.ts';

keepBegun(join(app.getPath('userData'), 'begun.json'));
hidTransport.start();
registerRawHidDrivers();
registerNativeDrivers();

/** What finds, drives and updates controllers. Loaded with all drivers once the window is there, which needs none. */
export const controllerServices: readonly Service[] = [
  { name: 'controllers', start: startUsbMonitoring, stop: stopUsbMonitoring },
  { name: 'gamepads of the system', start: xinputHelper.init, stop: () => undefined },
  driveService,
  ...nativeServices,
];
