import type { DriverName } from '../devices/catalogue/types.ts';
import { registerDriver } from '../devices/live-drivers.ts';
import type { RawHidFamily } from './families/family.ts';
import { familyH5ProCE } from './families/h5-pro-ce.ts';
import { familyV6 } from './families/v6.ts';
import { familyW4_8K } from './families/w4-8k.ts';
import { ProxyZ9Lite } from './families/z9-lite.ts';
import { familyZ9CE } from './families/z9ce.ts';
import { RawHidDriver } from './raw-hid-driver.ts';

/** The families of controllers, by the name that the catalogue has for their driver. */
const families: { readonly [Name in DriverName]?: RawHidFamily } = {
  V6: familyV6,
  Z9CE: familyZ9CE,
  H5ProCE: familyH5ProCE,
  W4_8K: familyW4_8K,
};

/** Registers the drivers of all controllers in this folder. Call once, before the search for controllers begins. */
export function registerRawHidDrivers(): void {
  for (const [name, family] of Object.entries(families))
    registerDriver(name as DriverName, (_vendor, _product, path) => new RawHidDriver(family, path));
  registerDriver('Z9Lite', (_vendor, _product, path) => new ProxyZ9Lite(path));
}
