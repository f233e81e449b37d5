import { useRoute } from 'vue-router';
import { setColours, type LightModel, type LightValues } from '#ui/core/sections/lights/light-model.ts';
import { sectionLightModels } from '#ui/core/sections/lights/section-lights.ts';
import { slotLightModels } from '#ui/core/sections/lights/slot-lights.ts';
import { useSection } from '#ui/core/sections/use-section.ts';
import { showSetColours } from '#ui/widgets/pictures/set-colours.ts';

const models = { ...slotLightModels, ...sectionLightModels };

/** Lights that have modes, with their model. What is set shows on the controller's picture at once. */
export function useLights({ isTile = false } = {}) {
  const model = useRoute().meta.type as keyof typeof models;
  const row: LightModel = models[model];
  const { members, profile, reset } = row;
  // The overview itself sets back all that a slot has of its own.
  const options = { profile, reset: isTile && !profile ? undefined : reset };
  const section = useSection<LightValues>(members as Required<typeof members>, options);
  showSetColours(() => setColours(row, section.values));
  return { model, row, ...section };
}
