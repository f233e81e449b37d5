import { onScopeDispose, watch } from 'vue';
import { useRouter } from 'vue-router';
import { isUnderWay } from '#common/store/state.ts';
import { t } from '#ui/locales/i18n.ts';
import { resetNavigation } from '#ui/core/input/navigation-repeat.ts';
import { Bus, EventBus } from '#ui/core/messages/buses.ts';
import { onNotice } from '#ui/core/messages/renderer-ipc.ts';
import { bridge } from '#ui/core/platform.ts';
import { store } from '#ui/core/store/store.ts';
import { rememberInterruptedPage } from '../interrupted-page.ts';
import { formatPromptMsg } from './format-prompt.ts';

/** Changes that follow each other within this time, in ms, show the player a single message. */
const SYNCED_DELAY = 300;

/**
 * For the entry page: reacts to notices of the main side about profiles and program updates, and returns to the device
 * list when the current controller disconnects.
 */
export function followMainSide(): void {
  const router = useRouter();
  let messageTimer: ReturnType<typeof setTimeout> | undefined;

  // The store can still have these states from a page that was closed or reloaded while it used them. The dialog that
  // showed a running firmware update has closed with that page, so the update is now shown like one that has started by
  // itself. The main side announces it again after the last of these requests.
  store.dispatch('setIsManualUpdating', false);
  for (const { deviceId } of store.getters.getDeviceUpdates.filter(isUnderWay))
    store.dispatch('removeDeviceUpdate', deviceId);
  if (store.getters.IsTestMode) store.dispatch('setTestMode', false);
  if (store.getters.ButtonTestRawKeyMode) store.dispatch('setButtonTestRawKeyMode', false);

  onNotice('ProfileRefreshNotice', () => {
    Bus.emit('RequireSync');
    clearTimeout(messageTimer);
    messageTimer = setTimeout(() => EventBus.emit('ShowMsg', t('SyncedFromDevice')), SYNCED_DELAY);
  });
  onNotice('ProfileResyncNotice', () => void Bus.emit('RequireSync'));
  onNotice('PromptNotice', (prompt) => EventBus.emit('ShowMsg', formatPromptMsg(prompt)));
  onNotice('PromptEndNotice', (prompt) => EventBus.emit('HideMsg', formatPromptMsg(prompt)));
  onNotice('AppUpdateStateNotice', (state) => store.dispatch('setAppUpdateState', state));
  bridge.send('AppUpdateStateRequest');

  watch(
    () => store.getters.isFocused,
    (isFocused) => isFocused || resetNavigation(),
  );
  watch(
    () => store.getters.getCurrentDevice?.deviceId,
    (deviceId, previousId) => {
      const { path, meta } = router.currentRoute.value;
      if (deviceId !== undefined || store.getters.IsUpdating || path === '/') return;
      if (previousId && meta.type)
        rememberInterruptedPage({ deviceId: previousId, productType: meta.type, path });
      store.dispatch('clearPreviewTheme');
      // Replaces the route, as going back would open the pages of a disconnected device.
      void router.replace('/');
    },
  );
  onScopeDispose(() => clearTimeout(messageTimer));
}
