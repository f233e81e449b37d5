import { onScopeDispose, watch, type Ref } from 'vue';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { store } from '#ui/core/store/store.ts';
import type { ButtonTestModel } from './button-test-models.ts';

/** Some controllers only report their printed keys while this is requested. */
const requestPrintedKeys = (deviceId: string, isOn: boolean): void =>
  rendererIpc.sendCommonReq('reqSetNotifyType', deviceId, { isTestMode: isOn });

/** Makes the current controller report what the button test shows: printed or mapped keys. Ends with the page. */
export function useTestMode(testModel: ButtonTestModel, testsPrintedKeys: Ref<boolean>): void {
  const currentId = (): string | undefined => store.getters.getCurrentDevice?.deviceId;
  watch(
    [currentId, testsPrintedKeys] as const,
    ([deviceId, showsPrintedKeys], _, onCleanup) => {
      // If the controller reports both the printed and the mapped keys, this chooses which of them the page shows.
      store.dispatch('setButtonTestRawKeyMode', showsPrintedKeys);
      const needsTestMode = showsPrintedKeys || !testModel.leavesTestModeForMappedKeys;
      store.dispatch('setTestMode', needsTestMode);

      if (!deviceId || !showsPrintedKeys || !testModel.mustRequestPrintedKeys) return;
      requestPrintedKeys(deviceId, true);
      // Also runs when the page is closed.
      onCleanup(() => requestPrintedKeys(deviceId, false));
    },
    { immediate: true },
  );
  onScopeDispose(() => {
    store.dispatch('setTestMode', false);
    store.dispatch('setButtonTestRawKeyMode', false);
  });
}
