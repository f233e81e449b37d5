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

// Importing this file loads all drivers, which takes time. So it's only imported once the window has opened.

// The next four calls can come in any order, but have to come before a service finds a controller.
persistActivities(join(app.getPath('userData'), 'begun.json'));
hidTransport.start();
registerRawHidDrivers();
registerNativeDrivers();

export const controllerServices: readonly Service[] = [
  { name: 'controllers', start: startUsbMonitoring, stop: stopUsbMonitoring },
  // `xinputHelper` only loads a library, so there is nothing to stop.
  { name: 'gamepads of the system', start: () => xinputHelper.init(), stop: () => undefined },
  driveService,
  ...nativeServices,
];
