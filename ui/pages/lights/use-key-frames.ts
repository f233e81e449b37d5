import { computed } from 'vue';
import type { ResetName } from '#common/records/profile.ts';
import {
  defaultLights,
  type Animation,
  type KeyFrameLights,
} from '#ui/core/sections/lights/key-frame-lights.ts';
import { useSection } from '#ui/core/sections/use-section.ts';
import type { Changes } from '#ui/core/utils/plain-objects.ts';

/** Shows and edits lights that play animations. `animation` is the current one, with the number `animationIndex`. */
export function useKeyFrames(reset?: ResetName) {
  const { values, change } = useSection<{ lights: KeyFrameLights }>(
    { lights: { path: 'Light', defaultValue: defaultLights } },
    { slot: 'Light', reset },
  );
  const animationIndex = computed(() => values.lights.ConfigIndex);
  const animation = computed(() => values.lights[`Animation${animationIndex.value}`]!);

  function changeLights(lights: Changes<KeyFrameLights>): void {
    change({ lights });
  }
  function changeAnimation(changes: Changes<Animation>): void {
    changeLights({ [`Animation${animationIndex.value}`]: changes });
  }
  return { values, changeLights, animationIndex, animation, changeAnimation };
}
