import { saveMember } from '#ui/core/messages/save-edits.ts';
import { memberAt, openPlace } from '#ui/core/store/edits.ts';

/** Sticks lag with it. As long as no page offers it, none is left with it. */
export function endAntiJitter(): void {
  const place = openPlace();
  for (const side of ['Left', 'Right'] as const) {
    const way = `Sticks.${side}.advanceMap.antiJitter` as const;
    if (place && memberAt(place, way)) saveMember(place, way, 0);
  }
}
