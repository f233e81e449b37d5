import type { ResetName } from '#common/records/profile.ts';
import { setColours, type LightModel, type LightValues } from '#ui/core/sections/lights/light-model.ts';
import { useSection } from '#ui/core/sections/use-section.ts';
import { showSetColours } from '#ui/widgets/pictures/set-colours.ts';

/** Lights that have modes. What is set shows on the controller's picture at once. */
export function useLights(row: LightModel, reset?: ResetName[]) {
  const { members, profile } = row;
  const section = useSection<LightValues>(members as Required<typeof members>, { profile, reset });
  showSetColours(() => setColours(row, section.values));
  return section;
}
