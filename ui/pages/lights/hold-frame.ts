import { onScopeDispose, watch } from 'vue';
import { frameColours, type Animation } from '#ui/core/sections/lights/key-frame-lights.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { store } from '#ui/core/store/store.ts';
import { previewColours } from '#ui/widgets/pictures/set-colours.ts';

/**
 * For views: makes the current controller hold one frame of its animation, counted from 0. Without a frame, and when
 * the view is closed, the controller plays the animation.
 */
export function holdFrame(animation: () => Animation, frame: () => number | undefined): void {
  const deviceId = store.getters.getCurrentDevice?.deviceId;
  if (!deviceId) return;
  const sendFrame = (index?: number): void =>
    rendererIpc.send('LightStatusRequest', {
      deviceId,
      isPlaying: index === undefined,
      frameIndex: (index ?? 0) + 1,
    });
  watch(frame, sendFrame, { immediate: true });
  onScopeDispose(() => sendFrame());

  previewColours(() => {
    const { KeyFrameCount, Brightness, ...frames } = animation();
    // An animation with only one frame always shows that.
    const heldIndex = KeyFrameCount > 1 ? frame() : 0;
    return heldIndex === undefined ? undefined : frameColours(frames[`Frame${heldIndex}`]!, Brightness);
  });
}
