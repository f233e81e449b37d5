import { onScopeDispose, watch, type Ref } from 'vue';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { store } from '#ui/core/store/store.ts';
import type { ButtonTestModel } from './button-test-models.ts';

/** Keeps the current controller in its test mode, if the test needs that, until the page is closed. */
export function useTestMode(model: ButtonTestModel, isUnmapped: Ref<boolean>): void {
  watch(
    [() => store.getters.getCurrentDevice?.deviceId, isUnmapped] as const,
    ([deviceId, isTestUnmapped], _, onCleanup) => {
      store.dispatch('setButtonTestRawKeyMode', isTestUnmapped);
      store.dispatch('setTestMode', isTestUnmapped || !model.hasTestModeOnlyUnmapped);
      if (!isTestUnmapped || !deviceId || !model.mustRequestUnmapped) return;
      const requestTestMode = (isTestMode: boolean): void =>
        rendererIpc.sendCommonReq('reqSetNotifyType', deviceId, { isTestMode });
      requestTestMode(true);
      onCleanup(() => requestTestMode(false));
    },
    { immediate: true },
  );
  onScopeDispose(() => {
    store.dispatch('setTestMode', false);
    store.dispatch('setButtonTestRawKeyMode', false);
  });
}
