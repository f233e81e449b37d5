import { onScopeDispose, watch } from 'vue';
import { frameColours, type Animation } from '#ui/core/sections/lights/key-frame-lights.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { store } from '#ui/core/store/store.ts';
import { previewColours } from '#ui/widgets/pictures/light-preview.ts';

/**
 * Pauses the controller's lights at the frame that `pausedFrame` returns. If it returns none, and after the view has
 * closed, the lights play. All pictures of the controller show the colours of a paused animation.
 */
export function usePlayback(animation: () => Animation, pausedFrame: () => number | undefined): void {
  const deviceId = store.getters.getCurrentDevice?.deviceId;
  if (!deviceId) return;

  // In this request, frames are counted from 1.
  const play = (): void =>
    rendererIpc.send('LightStatusRequest', { deviceId, isPlaying: true, frameIndex: 1 });
  const pauseAt = (frame: number): void =>
    rendererIpc.send('LightStatusRequest', { deviceId, isPlaying: false, frameIndex: frame + 1 });
  watch(pausedFrame, (frame) => (frame === undefined ? play() : pauseAt(frame)), { immediate: true });
  onScopeDispose(play);

  /** The colours of the lights. Undefined while they change. */
  function steadyColours() {
    const { KeyFrameCount, Brightness, ...frames } = animation();
    const hasSeveralFrames = KeyFrameCount > 1;
    const steadyFrame = hasSeveralFrames ? pausedFrame() : 0;
    if (steadyFrame === undefined) return undefined;
    return frameColours(frames[`Frame${steadyFrame}`]!, Brightness);
  }
  previewColours(steadyColours);
}
