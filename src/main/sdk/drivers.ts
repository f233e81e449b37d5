import type { DriverName } from '../devices/catalogue/types.ts';
import type { Service } from '../devices/device-services.ts';
import { registerDriver } from '../devices/live-drivers.ts';
import { detection1 } from './build1/detection.ts';
import { z8MPro, z9Pro } from './build1/models.ts';
import { detection2 } from './build2/detection.ts';
import { z8m2 } from './build2/z8m2.ts';
import { z9xs } from './build2/z9xs.ts';
import { connectionService } from './connections.ts';
import { NativeDriver } from './native-driver.ts';
import type { NativeModel } from './native-model.ts';
import { p6s } from './p6s/model.ts';
import type { SharedLibrary } from './stored-records.ts';

/** Registers the driver for a model. `name` is the driver's name in the catalogue. */
function register<Library extends SharedLibrary>(name: DriverName, model: NativeModel<Library>): void {
  registerDriver(
    name,
    (vendorId, productId, path, deviceTypeId, deviceTypeThemeId) =>
      new NativeDriver(model, { vendorId, productId, path, deviceTypeId, deviceTypeThemeId }),
  );
}

/** Registers the drivers for all models of the native library. Call this before the program looks for controllers. */
export function registerNativeDrivers(): void {
  register('Z9Pro', z9Pro);
  register('Z8MPro', z8MPro);
  register('Z8M2', z8m2);
  register('P6S', p6s);
  register('Z9XS', z9xs);
}

/** Each build of the native library has a service that finds its controllers. */
export const nativeServices: readonly Service[] = [
  connectionService(detection1),
  connectionService(detection2),
];
