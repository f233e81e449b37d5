import { registerDriver } from '../devices/live-drivers.ts';
import type { DriverName } from '../devices/catalogue/types.ts';
import type { RawHidFamily } from './common/family.ts';
import { RawHidDriver } from './common/raw-hid-driver.ts';
import { familyV6, ProxyZ9Lite } from './family-a/drivers.ts';
import { familyZ9CE } from './family-b/drivers.ts';
import { familyH5ProCE } from './family-c/drivers.ts';
import { familyW4_8K } from './family-d/drivers.ts';

const families: { readonly [Name in DriverName]?: RawHidFamily } = {
  V6: familyV6,
  Z9CE: familyZ9CE,
  H5ProCE: familyH5ProCE,
  W4_8K: familyW4_8K,
};

/** Call before controllers are looked for. */
export function registerRawHidDrivers(): void {
  for (const [name, family] of Object.entries(families))
    registerDriver(name as DriverName, (_vendor, _product, path) => new RawHidDriver(family, path));
  registerDriver('Z9Lite', (_vendor, _product, path) => new ProxyZ9Lite(path));
}
