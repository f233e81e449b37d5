import { onScopeDispose, watch } from 'vue';
import { useRouter } from 'vue-router';
import { isUpdateUnfinished } from '#common/store/state.ts';
import { t } from '#ui/locales/i18n.ts';
import { resetNavigation } from '#ui/core/input/navigation-repeat.ts';
import { Bus, EventBus } from '#ui/core/messages/buses.ts';
import { onNotice } from '#ui/core/messages/renderer-ipc.ts';
import { bridge } from '#ui/core/platform.ts';
import { store } from '#ui/core/store/store.ts';
import { followDisconnections, rememberInterruptedPage } from '../interrupted-page.ts';
import { formatPromptMsg } from './format-prompt.ts';

/** In ms. Profile changes that follow each other faster cause a single message to the player. */
const SYNCED_DELAY = 300;

/**
 * Resets what the store still contains of a page that was closed or reloaded. A firmware update that is still running
 * is then shown like one that has started by itself: the main side announces it again after the last of these requests.
 */
function resetStatesOfClosedPage(): void {
  store.dispatch('setIsManualUpdating', false);
  const unfinishedUpdates = store.getters.getDeviceUpdates.filter(isUpdateUnfinished);
  for (const { deviceId } of unfinishedUpdates) store.dispatch('removeDeviceUpdate', deviceId);
  if (store.getters.IsTestMode) store.dispatch('setTestMode', false);
  if (store.getters.ButtonTestRawKeyMode) store.dispatch('setButtonTestRawKeyMode', false);
}

/** Reacts to notices about profiles and program updates, and closes the pages of a controller that disconnects. */
export function followMainSide(): void {
  const router = useRouter();
  resetStatesOfClosedPage();

  let messageTimer: ReturnType<typeof setTimeout> | undefined;
  onScopeDispose(() => clearTimeout(messageTimer));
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
    (isFocused) => {
      if (!isFocused) resetNavigation();
    },
  );
  followDisconnections();
  watch(
    () => store.getters.getCurrentDevice?.deviceId,
    (deviceId, previousId) => {
      const { path, meta } = router.currentRoute.value;
      const isDeviceListOpen = path === '/';
      if (deviceId !== undefined || store.getters.IsUpdating || isDeviceListOpen) return;
      if (previousId && meta.type)
        rememberInterruptedPage({ deviceId: previousId, productType: meta.type, path });
      store.dispatch('clearPreviewTheme');
      // The player must not go back to the pages of the disconnected controller.
      void router.replace('/');
    },
  );
}
