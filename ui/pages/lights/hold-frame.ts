import { onScopeDispose, watch } from 'vue';
import { frameColours, type Animation } from '#ui/core/sections/lights/key-frame-lights.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { store } from '#ui/core/store/store.ts';
import { previewColours } from '#ui/widgets/pictures/set-colours.ts';

/**
 * For views: makes the current controller hold one frame of its animation, and shows that frame on its pictures.
 * `heldFrame` returns the frame's index, or undefined to play the animation. It is also played after the view is closed.
 */
export function holdFrame(animation: () => Animation, heldFrame: () => number | undefined): void {
  const deviceId = store.getters.getCurrentDevice?.deviceId;
  if (!deviceId) return;
  const requestFrame = (index?: number): void =>
    rendererIpc.send('LightStatusRequest', {
      deviceId,
      isPlaying: index === undefined,
      frameIndex: (index ?? 0) + 1,
    });
  watch(heldFrame, (index) => requestFrame(index), { immediate: true });
  onScopeDispose(() => requestFrame());

  previewColours(() => {
    const { KeyFrameCount, Brightness, ...frames } = animation();
    // An animation with only one frame always shows that.
    const shownIndex = KeyFrameCount > 1 ? heldFrame() : 0;
    if (shownIndex === undefined) return undefined;
    return frameColours(frames[`Frame${shownIndex}`]!, Brightness);
  });
}
