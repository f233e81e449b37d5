import { computed } from 'vue';
import type { ResetName } from '#common/records/profile.ts';
import {
  defaultLights,
  type Animation,
  type KeyFrameLights,
} from '#ui/core/sections/lights/key-frame-lights.ts';
import { useSection } from '#ui/core/sections/use-section.ts';
import type { Changes } from '#ui/core/utils/plain-records.ts';

/**
 * The lights of a controller that plays animations made of frames. `animation` is the one that it plays, and
 * `animationIndex` its number, counted from 0.
 */
export function useKeyFrames(reset?: ResetName) {
  const { values, change } = useSection<{ lights: KeyFrameLights }>(
    { lights: { path: 'Light', defaultValue: defaultLights } },
    { profile: 'Light', reset },
  );
  const changeLights = (lights: Changes<KeyFrameLights>): void => change({ lights });

  const animationIndex = computed(() => values.lights.ConfigIndex);
  const animation = computed(() => values.lights[`Animation${animationIndex.value}`]!);
  const changeAnimation = (changes: Changes<Animation>): void =>
    changeLights({ [`Animation${animationIndex.value}`]: changes });
  return { values, changeLights, animationIndex, animation, changeAnimation };
}
