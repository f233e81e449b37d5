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

export type UpdateType = 'upToDate' | 'offered' | 'running' | 'done' | 'failed';

/** Of an update that doesn't say how long it takes. In seconds. */
const DURATION = 8;

export const hasSucceeded = (end: Partial<PayloadOf<'UpgradeFinishedNotice'>> = {}): boolean =>
  end.success === true || end.ret === true || (typeof end.ret === 'number' && end.ret >= 0);

/** How far the update is that runs. Few tell it; the others show the time that they usually take. */
function updateProgress(): Ref<number> {
  const progress = ref(0);
  let smoothProgressTimer: ReturnType<typeof setInterval> | undefined;

  function begin(): void {
    clearInterval(smoothProgressTimer);
    smoothProgressTimer = undefined;
    progress.value = 0;
  }

  onNotice('UpgradeStartedNotice', (started) => {
    log.info('UpgradeStartedNotice', started);
    begin();
    if (started?.smoothProgress === false) return;
    progress.value = 1;
    const step = (started?.EstimatedDuration || DURATION) * 10;
    smoothProgressTimer = setInterval(() => (progress.value = Math.min(progress.value + 1, 99)), step);
  });
  onNotice('UpgradeProgressNotice', (status) => {
    if (smoothProgressTimer === undefined) progress.value = status.progress;
  });
  onNotice('UpgradeFinishedNotice', (end) => {
    log.info('UpgradeFinishedNotice', end);
    begin();
  });
  onScopeDispose(begin);
  return progress;
}

/** Updates the device that is open when the dialog opens, and shows what becomes of that one, wherever it is. */
export function firmwareUpdate(showDialog: Ref<boolean>) {
  const deviceId = ref<string>();
  const device = computed(() => findDevice(store.state.AppModel, deviceId.value));
  const asked = computed(() => store.getters.getDeviceUpdates.find((one) => one.deviceId === deviceId.value));
  const updateType = computed<UpdateType>(() => {
    if (asked.value) return asked.value.stage === 'awaited' ? 'running' : asked.value.stage;
    return device.value?.dfuPackageInfo?.hasUpdate ? 'offered' : 'upToDate';
  });
  const runningProgress = updateProgress();
  const progress = computed(() => (asked.value?.stage === 'running' ? runningProgress.value : 0));

  const forget = (update: DeviceUpdate): void => store.dispatch('removeDeviceUpdate', update.deviceId);
  watch(
    showDialog,
    (isShown) => {
      if (isShown) deviceId.value = store.getters.getCurrentDevice?.deviceId;
      else if (asked.value && !isUnderWay(asked.value)) forget(asked.value);
    },
    { immediate: true, flush: 'sync' },
  );

  /** Whoever has closed the dialog meanwhile hears of the end all the same, and of whose it is. */
  function tellEnd(update: DeviceUpdate): void {
    const text = update.stage === 'done' ? 'UpdateSuccess' : 'UpdateFailedAndClickLinkToViewGuide';
    EventBus.emit('ShowMsg', `${i18n.translate(update.deviceName)}: ${t(text)}`);
    forget(update);
  }
  watch(
    () => store.getters.getDeviceUpdates,
    (updates, before = []) => {
      const isShown = (one: DeviceUpdate): boolean => showDialog.value && one.deviceId === deviceId.value;
      updates.filter((one) => !isUnderWay(one) && !before.includes(one) && !isShown(one)).forEach(tellEnd);
    },
    { immediate: true },
  );

  const update = (): void => {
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
  onNotice('SelectFileToUpdateCancelled', (from) => {
    if (from.deviceId === deviceId.value) showDialog.value = false;
  });
  onNotice('SelectFileToUpdateFailed', (from) => log.warn('SelectFileToUpdateFailed', from));

  return { device, updateType, progress, update };
}
