import type { Profile } from '#common/records/profile.ts';
import { store } from './store.ts';

/** The profile that the current controller uses; empty without a controller. */
export function getOpenProfile(): Partial<Profile> {
  const profile = store.getters.getCurrentProfile;
  return typeof profile === 'object' ? profile : {};
}
