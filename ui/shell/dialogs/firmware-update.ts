import { computed, onScopeDispose, ref, watch, type Ref } from 'vue';
import type { PayloadOf } from '#common/messages.ts';
import { findDevice } from '#common/store/devices.ts';
import { isUpdateUnfinished, type DeviceUpdate } from '#common/store/state.ts';
import { i18n, t } from '#ui/locales/i18n.ts';
import { log } from '#ui/core/logger.ts';
import { EventBus, onBus } from '#ui/core/messages/buses.ts';
import { onNotice, rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { isFeatureEnabled } from '#ui/core/store/device-features.ts';
import { store } from '#ui/core/store/store.ts';

export type UpdateType = 'upToDate' | 'offered' | 'running' | 'done' | 'failed';

/** The assumed duration of an update, in seconds. Used if the firmware package doesn't tell it. */
const DEFAULT_DURATION = 8;

/** True if an update has succeeded. `ret` is false or negative if it has failed. */
export function hasSucceeded({ success, ret }: Partial<PayloadOf<'UpgradeFinishedNotice'>> = {}): boolean {
  const isSuccessCode = ret === true || (typeof ret === 'number' && ret >= 0);
  return success === true || isSuccessCode;
}

/**
 * The progress of the running update, in per cent. Few updates report it. For the others, it is estimated, and waits at
 * 99 until the update ends.
 */
function useUpdateProgress(): Ref<number> {
  const progress = ref(0);
  /** Undefined for updates that report their progress. */
  let estimateTimer: ReturnType<typeof setInterval> | undefined;

  function reset(): void {
    clearInterval(estimateTimer);
    estimateTimer = undefined;
    progress.value = 0;
  }

  onNotice('UpgradeStartedNotice', (firmware) => {
    log.info('UpgradeStartedNotice', firmware);
    reset();
    const reportsProgress = firmware?.smoothProgress === false;
    if (reportsProgress) return;
    progress.value = 1;
    const seconds = firmware?.EstimatedDuration || DEFAULT_DURATION;
    const msPerPercent = (seconds * 1000) / 100;
    estimateTimer = setInterval(() => (progress.value = Math.min(progress.value + 1, 99)), msPerPercent);
  });
  onNotice('UpgradeProgressNotice', (status) => {
    const isEstimated = estimateTimer !== undefined;
    if (!isEstimated) progress.value = status.progress;
  });
  onNotice('UpgradeFinishedNotice', (end) => {
    log.info('UpgradeFinishedNotice', end);
    reset();
  });
  onScopeDispose(reset);
  return progress;
}

/** For the update dialog. It stays with its controller, even if the player opens the pages of another one. */
export function useFirmwareUpdate(showDialog: Ref<boolean>) {
  const deviceId = ref<string>();
  const device = computed(() => findDevice(store.state.AppModel, deviceId.value));
  const deviceUpdate = computed(() =>
    store.getters.getDeviceUpdates.find((update) => update.deviceId === deviceId.value),
  );
  const updateType = computed<UpdateType>(() => {
    const stage = deviceUpdate.value?.stage;
    if (stage) return stage === 'awaited' ? 'running' : stage;
    return device.value?.dfuPackageInfo?.hasUpdate ? 'offered' : 'upToDate';
  });
  const runningProgress = useUpdateProgress();
  const progress = computed(() => (deviceUpdate.value?.stage === 'running' ? runningProgress.value : 0));

  function removeUpdate(update: DeviceUpdate): void {
    store.dispatch('removeDeviceUpdate', update.deviceId);
  }
  // When the dialog closes, an update that has ended is removed: the player has seen its result.
  watch(
    showDialog,
    (isShown) => {
      if (isShown) deviceId.value = store.getters.getCurrentDevice?.deviceId;
      else if (deviceUpdate.value && !isUpdateUnfinished(deviceUpdate.value))
        removeUpdate(deviceUpdate.value);
    },
    { immediate: true, flush: 'sync' },
  );

  function showResultMessage(update: DeviceUpdate): void {
    const text = update.stage === 'done' ? 'UpdateSuccess' : 'UpdateFailedAndClickLinkToViewGuide';
    EventBus.emit('ShowMsg', `${i18n.translate(update.deviceName)}: ${t(text)}`);
    removeUpdate(update);
  }
  // The dialog only shows the result of its own update. For all other updates, the player gets a message.
  watch(
    () => store.getters.getDeviceUpdates,
    (updates, previousUpdates = []) => {
      // The store has a new object for an update whenever its stage changes.
      const hasJustEnded = (update: DeviceUpdate): boolean =>
        !isUpdateUnfinished(update) && !previousUpdates.includes(update);
      const isInDialog = (update: DeviceUpdate): boolean =>
        showDialog.value && update.deviceId === deviceId.value;
      const updatesToReport = updates.filter((update) => hasJustEnded(update) && !isInDialog(update));
      updatesToReport.forEach(showResultMessage);
    },
    { immediate: true },
  );

  const startUpdate = (): void => {
    if (device.value) rendererIpc.sendCommonReq('reqQuickUpdate', device.value.deviceId);
  };

  // While this dialog is open, a shortcut lets the player update some models with a firmware file of their own.
  onBus('requestSelectFileToUpdate', () => {
    if (!showDialog.value) return;
    const canSelectFile = isFeatureEnabled('ManualFirmwarePackageUpdate') && updateType.value !== 'running';
    if (device.value && canSelectFile)
      rendererIpc.sendCommonReq('reqSelectFileToUpdate', device.value.deviceId);
    else log.info('requestSelectFileToUpdate skipped', updateType.value);
    return false;
  });
  onNotice('SelectFileToUpdateCancelled', (notice) => {
    if (notice.deviceId === deviceId.value) showDialog.value = false;
  });
  onNotice('SelectFileToUpdateFailed', (notice) => log.warn('SelectFileToUpdateFailed', notice));

  return { device, updateType, progress, startUpdate };
}
