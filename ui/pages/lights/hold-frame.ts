import { onScopeDispose, watch } from 'vue';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { store } from '#ui/core/store/store.ts';

/** The controller shows one frame, counted from 0, or plays them all without one. It plays again once the view goes. */
export function holdFrame(frame: () => number | undefined): void {
  const deviceId = store.getters.getCurrentDevice?.deviceId;
  if (!deviceId) return;
  const tell = (index?: number): void =>
    rendererIpc.send('LightStatusRequest', {
      ...{ deviceId, isPlaying: index === undefined, frameIndex: (index ?? 0) + 1 },
    });
  watch(frame, tell, { immediate: true });
  onScopeDispose(() => tell());
}
