import type { Profile } from '#common/records/profile.ts';
import { defaultProfile, softPoints } from '../common/default-profile.ts';
import { protocols } from '../common/protocol.ts';
import { profileResolverW4_8K } from './images.ts';
import { resetsW4_8K } from './resets.ts';

export const getDefaultProfileW4_8K = (): Profile =>
  defaultProfile(protocols.W4_8K, profileResolverW4_8K, resetsW4_8K, softPoints);
