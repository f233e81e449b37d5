import { onScopeDispose, watch, type Ref } from 'vue';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { store } from '#ui/core/store/store.ts';
import type { ButtonTestModel } from './button-test-models.ts';

/** Keeps the current controller in its test mode until the page goes, whatever ends it. */
export function useTestMode(model: ButtonTestModel, isUnmapped: Ref<boolean>): void {
  watch(
    [() => store.getters.getCurrentDevice?.deviceId, isUnmapped] as const,
    ([deviceId, isRaw], _, onCleanup) => {
      store.dispatch('setButtonTestRawKeyMode', isRaw);
      store.dispatch('setTestMode', isRaw || !model.isUsualWhileMapped);
      if (!isRaw || !deviceId || !model.asksController) return;
      const ask = (isTestMode: boolean): void =>
        rendererIpc.sendCommonReq('reqSetNotifyType', deviceId, { isTestMode });
      ask(true);
      onCleanup(() => ask(false));
    },
    { immediate: true },
  );
  onScopeDispose(() => {
    store.dispatch('setTestMode', false);
    store.dispatch('setButtonTestRawKeyMode', false);
  });
}
