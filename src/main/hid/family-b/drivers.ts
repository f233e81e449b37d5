import type { RawHidFamily } from '../common/family.ts';
import { protocols } from '../common/protocol.ts';
import { getDefaultProfileZ9CE } from './defaults.ts';
import { lightProfileResolverZ9CE, profileResolverZ9CE } from './images.ts';
import { inputZ9CE } from './input.ts';
import { resetsZ9CE } from './resets.ts';

export const familyZ9CE: RawHidFamily = {
  name: 'proxyZ9CE',
  protocol: protocols.Z9CE,
  profiles: profileResolverZ9CE,
  lights: lightProfileResolverZ9CE,
  input: inputZ9CE,
  resets: resetsZ9CE,
  showsLoading: true,
  clipboard: { productType: 'Z9CE', getDefaultProfile: getDefaultProfileZ9CE },
};
