import type { ResetName } from '#common/records/profile.ts';
import { steadyColours, type LightModel, type LightValues } from '#ui/core/sections/lights/light-model.ts';
import { useSection } from '#ui/core/sections/use-section.ts';
import { previewColours } from '#ui/widgets/pictures/light-preview.ts';

/** Shows and edits lights that have modes. All pictures of the controller show a new colour at once. */
export function useLights(lightModel: LightModel, reset?: ResetName[]) {
  const { members, slot } = lightModel;
  const section = useSection<LightValues>(members as Required<typeof members>, { slot, reset });
  previewColours(() => steadyColours(lightModel, section.values));
  return section;
}
