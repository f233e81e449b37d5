import { saveSetting } from '#ui/core/messages/save-edits.ts';
import { editedValue, currentProfileAddress } from '#ui/core/store/edits.ts';

/** Switches off a filter that delays the input of the sticks, as no page lets players do that. */
export function disableAntiJitter(): void {
  const profile = currentProfileAddress();
  if (!profile) return;
  for (const side of ['Left', 'Right'] as const) {
    const path = `Sticks.${side}.advanceMap.antiJitter` as const;
    const isFilterOn = Boolean(editedValue(profile, path));
    if (isFilterOn) saveSetting(profile, path, 0);
  }
}
