import type { Profile } from '#common/records/profile.ts';
import { defaultProfile, softPoints } from '../common/default-profile.ts';
import { protocols } from '../common/protocol.ts';
import { profileResolverH5ProCE } from './images.ts';
import { resetsH5ProCE } from './resets.ts';

export const getDefaultProfileH5ProCE = (): Profile =>
  defaultProfile(protocols.H5ProCE, profileResolverH5ProCE, resetsH5ProCE, softPoints);
