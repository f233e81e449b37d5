import { computed, onScopeDispose, ref, watch, type Ref } from 'vue';
import type { PayloadOf } from '#common/messages.ts';
import { findDevice } from '#common/store/devices.ts';
import { isUnderWay, type DeviceUpdate } from '#common/store/state.ts';
import { i18n, t } from '#ui/locales/i18n.ts';
import { log } from '#ui/core/logger.ts';
import { EventBus, onBus } from '#ui/core/messages/buses.ts';
import { onNotice, rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { isFeatureEnabled } from '#ui/core/store/device-features.ts';
import { store } from '#ui/core/store/store.ts';

/** What the dialog shows. */
export type UpdateType = 'upToDate' | 'offered' | 'running' | 'done' | 'failed';

/** Seconds that an update is expected to take if its package doesn't say so. */
const DEFAULT_DURATION = 8;

export const hasSucceeded = (end: Partial<PayloadOf<'UpgradeFinishedNotice'>> = {}): boolean =>
  end.success === true || end.ret === true || (typeof end.ret === 'number' && end.ret >= 0);

/**
 * The progress of the running update, in per cent. Few updates report it. For the others, it is estimated from the time
 * that they usually take, and stops at 99.
 */
function useUpdateProgress(): Ref<number> {
  const progress = ref(0);
  /** Undefined while the update reports its progress. */
  let estimateTimer: ReturnType<typeof setInterval> | undefined;

  function reset(): void {
    clearInterval(estimateTimer);
    estimateTimer = undefined;
    progress.value = 0;
  }

  onNotice('UpgradeStartedNotice', (firmware) => {
    log.info('UpgradeStartedNotice', firmware);
    reset();
    if (firmware?.smoothProgress === false) return;
    progress.value = 1;
    const msPerPercent = (firmware?.EstimatedDuration || DEFAULT_DURATION) * 10;
    estimateTimer = setInterval(() => (progress.value = Math.min(progress.value + 1, 99)), msPerPercent);
  });
  onNotice('UpgradeProgressNotice', (status) => {
    if (estimateTimer === undefined) progress.value = status.progress;
  });
  onNotice('UpgradeFinishedNotice', (end) => {
    log.info('UpgradeFinishedNotice', end);
    reset();
  });
  onScopeDispose(reset);
  return progress;
}

/**
 * For the dialog in which the player updates a controller. It belongs to the controller that was open when the dialog
 * opened, also if the player opens another one meanwhile.
 */
export function useFirmwareUpdate(showDialog: Ref<boolean>) {
  const deviceId = ref<string>();
  const device = computed(() => findDevice(store.state.AppModel, deviceId.value));
  const deviceUpdate = computed(() =>
    store.getters.getDeviceUpdates.find((update) => update.deviceId === deviceId.value),
  );
  const updateType = computed<UpdateType>(() => {
    if (deviceUpdate.value)
      return deviceUpdate.value.stage === 'awaited' ? 'running' : deviceUpdate.value.stage;
    return device.value?.dfuPackageInfo?.hasUpdate ? 'offered' : 'upToDate';
  });
  const runningProgress = useUpdateProgress();
  const progress = computed(() => (deviceUpdate.value?.stage === 'running' ? runningProgress.value : 0));

  const removeUpdate = (update: DeviceUpdate): void => store.dispatch('removeDeviceUpdate', update.deviceId);
  watch(
    showDialog,
    (isShown) => {
      if (isShown) deviceId.value = store.getters.getCurrentDevice?.deviceId;
      else if (deviceUpdate.value && !isUnderWay(deviceUpdate.value)) removeUpdate(deviceUpdate.value);
    },
    { immediate: true, flush: 'sync' },
  );

  /** Tells the player the result of an update whose dialog is closed, with the name of the controller. */
  function showResultMessage(update: DeviceUpdate): void {
    const text = update.stage === 'done' ? 'UpdateSuccess' : 'UpdateFailedAndClickLinkToViewGuide';
    EventBus.emit('ShowMsg', `${i18n.translate(update.deviceName)}: ${t(text)}`);
    removeUpdate(update);
  }
  watch(
    () => store.getters.getDeviceUpdates,
    (updates, previousUpdates = []) => {
      const isInDialog = (update: DeviceUpdate): boolean =>
        showDialog.value && update.deviceId === deviceId.value;
      updates
        .filter((update) => !isUnderWay(update) && !previousUpdates.includes(update) && !isInDialog(update))
        .forEach(showResultMessage);
    },
    { immediate: true },
  );

  const startUpdate = (): void => {
    if (device.value) rendererIpc.sendCommonReq('reqQuickUpdate', device.value.deviceId);
  };

  onBus('requestSelectFileToUpdate', () => {
    if (!showDialog.value) return;
    const isAllowed = device.value && isFeatureEnabled('ManualFirmwarePackageUpdate');
    if (updateType.value === 'running' || !isAllowed)
      log.info('requestSelectFileToUpdate skipped', updateType.value);
    else rendererIpc.sendCommonReq('reqSelectFileToUpdate', device.value!.deviceId);
    return false;
  });
  onNotice('SelectFileToUpdateCancelled', (notice) => {
    if (notice.deviceId === deviceId.value) showDialog.value = false;
  });
  onNotice('SelectFileToUpdateFailed', (notice) => log.warn('SelectFileToUpdateFailed', notice));

  return { device, updateType, progress, startUpdate };
}
