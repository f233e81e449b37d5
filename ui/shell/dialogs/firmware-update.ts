import { computed, onScopeDispose, ref, watch, type Ref } from 'vue';
import type { PayloadOf } from '#common/messages.ts';
import { t } from '#ui/locales/i18n.ts';
import { log } from '#ui/core/logger.ts';
import { EventBus, onBus } from '#ui/core/messages/buses.ts';
import { onNotice, rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { isFeatureEnabled } from '#ui/core/store/device-features.ts';
import { store } from '#ui/core/store/store.ts';

export type UpdateType = 'upToDate' | 'offered' | 'running' | 'done' | 'failed';

/** So long the controller may take to come back in its update mode. In ms. */
const LONGEST_START = 10_000;
/** Of an update that doesn't say how long it takes. In seconds. */
const DURATION = 8;

export const hasSucceeded = (end: Partial<PayloadOf<'UpgradeFinishedNotice'>> = {}): boolean =>
  end.success === true || end.ret === true || (typeof end.ret === 'number' && end.ret >= 0);

/** Updates the current device, and follows every other update too, whether the dialog is open or not. */
export function firmwareUpdate(showDialog: Ref<boolean>) {
  const stage = ref<'idle' | 'running' | 'done' | 'failed'>('idle');
  const progress = ref(0);
  const device = computed(() => store.getters.getCurrentDevice);
  const updateType = computed<UpdateType>(() => {
    if (stage.value !== 'idle') return stage.value;
    return device.value?.dfuPackageInfo?.hasUpdate ? 'offered' : 'upToDate';
  });
  let watchdog: ReturnType<typeof setTimeout> | undefined;
  let smoothProgressTimer: ReturnType<typeof setInterval> | undefined;

  function enter(next: typeof stage.value): void {
    clearTimeout(watchdog);
    clearInterval(smoothProgressTimer);
    smoothProgressTimer = undefined;
    progress.value = 0;
    stage.value = next;
  }

  /** Who has closed the dialog meanwhile hears of it all the same. */
  function finish(result: 'done' | 'failed'): void {
    const isUnseen = stage.value === 'running' && !showDialog.value;
    enter(result);
    if (isUnseen)
      EventBus.emit(
        'ShowMsg',
        t(result === 'done' ? 'UpdateSuccess' : 'UpdateFailedAndClickLinkToViewGuide'),
      );
  }

  function watchStart(): void {
    clearTimeout(watchdog);
    watchdog = setTimeout(() => {
      if (progress.value > 0) return;
      log.warn('Update timeout');
      // Should it begin all the same, it is shown over everything.
      store.dispatch('setIsManualUpdating', false);
      finish('failed');
    }, LONGEST_START);
  }

  function update(): void {
    if (!device.value) return;
    enter('running');
    rendererIpc.sendCommonReq('reqQuickUpdate', device.value.deviceId);
    watchStart();
  }

  /** Few updates tell how far they are. The others show the time that they usually take. */
  function smoothProgress(seconds: number): void {
    progress.value = 1;
    smoothProgressTimer = setInterval(
      () => (progress.value = Math.min(progress.value + 1, 99)),
      seconds * 10,
    );
  }

  onNotice('UpgradeStartedNotice', (started) => {
    log.info('UpgradeStartedNotice', started);
    clearInterval(smoothProgressTimer);
    smoothProgressTimer = undefined;
    if (started?.smoothProgress !== false) smoothProgress(started?.EstimatedDuration || DURATION);
  });
  onNotice('UpgradeProgressNotice', (status) => {
    if (smoothProgressTimer === undefined) progress.value = status.progress;
  });
  onNotice('UpgradeFinishedNotice', (end) => {
    log.info('UpgradeFinishedNotice', end);
    finish(hasSucceeded(end) ? 'done' : 'failed');
  });

  /** The user picks the file in a dialog of the system, so nobody knows when the update begins. */
  onBus('requestSelectFileToUpdate', () => {
    if (!showDialog.value) return;
    const isAllowed = device.value && isFeatureEnabled('ManualFirmwarePackageUpdate');
    if (stage.value === 'running' || !isAllowed) log.info('requestSelectFileToUpdate skipped', stage.value);
    else {
      enter('running');
      rendererIpc.sendCommonReq('reqSelectFileToUpdate', device.value!.deviceId);
    }
    return false;
  });
  const isAwaited = ({ deviceId }: { deviceId: string }): boolean =>
    stage.value === 'running' && deviceId === device.value?.deviceId;
  onNotice('SelectFileToUpdateCancelled', (from) => {
    if (!isAwaited(from)) return;
    enter('idle');
    showDialog.value = false;
  });
  onNotice('SelectFileToUpdateFailed', (from) => {
    log.warn('SelectFileToUpdateFailed', from);
    if (isAwaited(from)) finish('failed');
  });
  /** The controller was sent into its update mode. */
  onNotice('DriverProgressNotice', () => stage.value === 'running' && progress.value === 0 && watchStart());

  watch(showDialog, () => stage.value === 'running' || enter('idle'));
  onScopeDispose(() => enter('idle'));

  return { updateType, progress, update };
}
