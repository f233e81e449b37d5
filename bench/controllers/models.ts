import { input } from './family-a/input.ts';
import { lightImage, lights } from './family-a/lights.ts';
import { profileImage } from './family-a/profile.ts';
import type { Family } from './family.ts';
import { z9Lite } from './z9-lite.ts';

/** What can be plugged in, by the catalogue's names. Product ids, editions and firmware come from there. */
export const models: Readonly<Record<string, Family>> = {
  V6: { input, profileImage, lightImage, lights },
  Z9Lite: z9Lite,
};
