import { registerDriver } from '../devices/live-drivers.ts';
import { RawHidDriver } from './common/raw-hid-driver.ts';
import { familyV6, ProxyZ9Lite } from './family-a/drivers.ts';

/** Call before controllers are looked for. */
export function registerRawHidDrivers(): void {
  registerDriver('V6', (_vendor, _product, path) => new RawHidDriver(familyV6, path));
  registerDriver('Z9Lite', (_vendor, _product, path) => new ProxyZ9Lite(path));
}
