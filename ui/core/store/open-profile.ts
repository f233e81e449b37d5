import type { Profile } from '#common/records/profile.ts';
import { store } from './store.ts';

/** The profile in the open slot. Empty without a controller. */
export function getOpenProfile(): Partial<Profile> {
  // Without a controller, the getter returns -1.
  const profile = store.getters.getCurrentProfile;
  return typeof profile === 'object' ? profile : {};
}
