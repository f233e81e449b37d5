import { computed } from 'vue';
import type { ResetName } from '#common/records/profile.ts';
import {
  defaultLights,
  type Animation,
  type KeyFrameLights,
} from '#ui/core/sections/lights/key-frame-lights.ts';
import { useSection } from '#ui/core/sections/use-section.ts';
import type { Changes } from '#ui/core/utils/plain-records.ts';

/** The animations of a controller, and the one that it plays. */
export function useKeyFrames(reset?: ResetName) {
  const { values, change } = useSection<{ lights: KeyFrameLights }>(
    { lights: { at: 'Light', otherwise: defaultLights } },
    { profile: 'Light', reset },
  );
  const set = (lights: Changes<KeyFrameLights>): void => change({ lights });

  const index = computed(() => values.lights.ConfigIndex);
  const animation = computed(() => values.lights[`Animation${index.value}`]!);
  const setAnimation = (changes: Changes<Animation>): void => set({ [`Animation${index.value}`]: changes });
  return { values, set, index, animation, setAnimation };
}
