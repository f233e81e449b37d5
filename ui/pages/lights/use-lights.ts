import { setColours, type LightModel, type LightValues } from '#ui/core/sections/lights/light-model.ts';
import { useSection } from '#ui/core/sections/use-section.ts';
import { showSetColours } from '#ui/widgets/pictures/set-colours.ts';

/** Lights that have modes. What is set shows on the controller's picture at once. */
export function useLights(row: LightModel, { isTile = false } = {}) {
  const { members, profile, reset } = row;
  // The overview itself sets back all that a slot has of its own.
  const options = { profile, reset: isTile && !profile ? undefined : reset };
  const section = useSection<LightValues>(members as Required<typeof members>, options);
  showSetColours(() => setColours(row, section.values));
  return section;
}
