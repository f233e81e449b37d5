import { addControllerFirmware } from '../common/controller-firmware.ts';
import type { RawHidFamily } from '../common/family.ts';
import { protocols } from '../common/protocol.ts';
import { getDefaultProfileH5ProCE } from './defaults.ts';
import { lightProfileResolverH5ProCE, profileResolverH5ProCE } from './images.ts';
import { inputH5ProCE } from './input.ts';
import { resetsH5ProCE } from './resets.ts';

export const familyH5ProCE: RawHidFamily = {
  name: 'proxyH5ProCE',
  protocol: protocols.H5ProCE,
  profiles: profileResolverH5ProCE,
  lights: lightProfileResolverH5ProCE,
  input: inputH5ProCE,
  resets: resetsH5ProCE,
  showsLoading: true,
  complete: addControllerFirmware,
  clipboard: { productType: 'H5ProCE', getDefaultProfile: getDefaultProfileH5ProCE },
};
