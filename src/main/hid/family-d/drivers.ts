import { addControllerFirmware } from '../common/controller-firmware.ts';
import type { RawHidFamily } from '../common/family.ts';
import { protocols } from '../common/protocol.ts';
import { getDefaultProfileW4_8K } from './defaults.ts';
import { lightProfileResolverW4_8K, profileResolverW4_8K } from './images.ts';
import { inputW4_8K } from './input.ts';
import { resetsW4_8K } from './resets.ts';

export const familyW4_8K: RawHidFamily = {
  name: 'proxyW4_8K',
  protocol: protocols.W4_8K,
  profiles: profileResolverW4_8K,
  lights: lightProfileResolverW4_8K,
  input: inputW4_8K,
  resets: resetsW4_8K,
  showsLoading: true,
  complete: addControllerFirmware,
  clipboard: { productType: 'W4_8K', getDefaultProfile: getDefaultProfileW4_8K },
};
