import type { Profile } from '#common/records/profile.ts';
import { defaultProfile } from '../common/default-profile.ts';
import { protocols } from '../common/protocol.ts';
import { profileResolverZ9CE } from './images.ts';
import { resetsZ9CE } from './resets.ts';

export const getDefaultProfileZ9CE = (): Profile =>
  defaultProfile(protocols.Z9CE, profileResolverZ9CE, resetsZ9CE);
