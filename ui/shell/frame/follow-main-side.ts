import { onScopeDispose, watch } from 'vue';
import { useRouter } from 'vue-router';
import { t } from '#ui/locales/i18n.ts';
import { resetNavigation } from '#ui/core/input/navigation-repeat.ts';
import { Bus, EventBus } from '#ui/core/messages/buses.ts';
import { onNotice } from '#ui/core/messages/renderer-ipc.ts';
import { bridge } from '#ui/core/platform.ts';
import { store } from '#ui/core/store/store.ts';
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

  onNotice('ProfileRefreshNotice', () => {
    Bus.emit('RequireSync');
    clearTimeout(messageTimer);
    messageTimer = setTimeout(() => EventBus.emit('ShowMsg', t('SyncedFromDevice')), SYNCED_DELAY);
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
      // Replaces the route, as going back would open the pages of a disconnected device.
      void router.replace('/');
    },
  );
  onScopeDispose(() => clearTimeout(messageTimer));

  // The store can still have these modes from a page that was closed or reloaded while it used them.
  store.dispatch('setIsManualUpdating', false);
  if (store.getters.IsTestMode) store.dispatch('setTestMode', false);
  if (store.getters.ButtonTestRawKeyMode) store.dispatch('setButtonTestRawKeyMode', false);
}
