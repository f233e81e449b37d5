import { onScopeDispose, watch } from 'vue';
import { heldColours, type Animation } from '#ui/core/sections/lights/key-frame-lights.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { store } from '#ui/core/store/store.ts';
import { showSetColours } from '#ui/widgets/pictures/set-colours.ts';

/**
 * The controller shows one frame of its animation, counted from 0, or plays them all without one. It plays again once
 * the view goes.
 */
export function holdFrame(animation: () => Animation, frame: () => number | undefined): void {
  const deviceId = store.getters.getCurrentDevice?.deviceId;
  if (!deviceId) return;
  const tell = (index?: number): void =>
    rendererIpc.send('LightStatusRequest', {
      deviceId,
      isPlaying: index === undefined,
      frameIndex: (index ?? 0) + 1,
    });
  watch(frame, tell, { immediate: true });
  onScopeDispose(() => tell());

  showSetColours(() => {
    const { KeyFrameCount, Brightness, ...frames } = animation();
    const still = KeyFrameCount > 1 ? frame() : 0;
    return still === undefined ? undefined : heldColours(frames[`Frame${still}`]!, Brightness);
  });
}
