import { onScopeDispose, watch } from 'vue';
import { useRouter } from 'vue-router';
import { t } from '#ui/locales/i18n.ts';
import { resetNavigation } from '#ui/core/input/navigation-repeat.ts';
import { Bus, EventBus } from '#ui/core/messages/buses.ts';
import { onNotice } from '#ui/core/messages/renderer-ipc.ts';
import { bridge } from '#ui/core/platform.ts';
import { store } from '#ui/core/store/store.ts';
import { formatPromptMsg } from './format-prompt.ts';

/** Several changes in a row are told once. */
const SYNCED_DELAY = 300;

/** For the entry page: answers what the main side tells about profiles, devices and the program. */
export function followMainSide(): void {
  const router = useRouter();
  let syncedTimer: ReturnType<typeof setTimeout> | undefined;

  onNotice('ProfileRefreshNotice', () => {
    Bus.emit('RequireSync');
    clearTimeout(syncedTimer);
    syncedTimer = setTimeout(() => EventBus.emit('ShowMsg', t('SyncedFromDevice')), SYNCED_DELAY);
  });
  onNotice('ProfileResyncNotice', () => void Bus.emit('RequireSync'));
  onNotice('PromptNotice', (prompt) => EventBus.emit('ShowMsg', formatPromptMsg(prompt)));
  onNotice('AppUpdateStateNotice', (state) => store.dispatch('setAppUpdateState', state));
  bridge.send('AppUpdateStateRequest');

  watch(
    () => store.getters.isFocused,
    (isFocused) => isFocused || resetNavigation(),
  );
  watch(
    () => store.getters.getCurrentDevice?.deviceId,
    (deviceId) => {
      if (deviceId !== undefined || store.getters.IsUpdating || router.currentRoute.value.path === '/')
        return;
      store.dispatch('clearPreviewTheme');
      // Not pushed: going back would open the pages of a device that is gone.
      void router.replace('/');
    },
  );
  onScopeDispose(() => clearTimeout(syncedTimer));

  // These may be left from a page that ended in the middle.
  store.dispatch('setIsManualUpdating', false);
  if (store.getters.IsTestMode) store.dispatch('setTestMode', false);
  if (store.getters.ButtonTestRawKeyMode) store.dispatch('setButtonTestRawKeyMode', false);
}
