import type { Profile } from '#common/records/profile.ts';
import { store } from './store.ts';

/** What the current controller works with now. Empty without one. */
export function openProfile(): Partial<Profile> {
  const profile = store.getters.getCurrentProfile;
  return typeof profile === 'object' ? profile : {};
}
