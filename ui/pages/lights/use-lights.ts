import type { ResetName } from '#common/records/profile.ts';
import { chosenColours, type LightModel, type LightValues } from '#ui/core/sections/lights/light-model.ts';
import { useSection } from '#ui/core/sections/use-section.ts';
import { previewColours } from '#ui/widgets/pictures/set-colours.ts';

/** The settings of lights that have modes. All pictures of the controller show new colours at once. */
export function useLights(lightModel: LightModel, reset?: ResetName[]) {
  const { members, profile } = lightModel;
  const section = useSection<LightValues>(members as Required<typeof members>, { profile, reset });
  previewColours(() => chosenColours(lightModel, section.values));
  return section;
}
