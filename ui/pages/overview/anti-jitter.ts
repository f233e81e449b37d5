import { saveMember } from '#ui/core/messages/save-edits.ts';
import { editedValue, currentProfileAddress } from '#ui/core/store/edits.ts';

/** Switches off the anti-jitter filter of both sticks. It delays their input, and no page offers a switch for it. */
export function disableAntiJitter(): void {
  const profile = currentProfileAddress();
  for (const side of ['Left', 'Right'] as const) {
    const path = `Sticks.${side}.advanceMap.antiJitter` as const;
    if (profile && editedValue(profile, path)) saveMember(profile, path, 0);
  }
}
