import { onScopeDispose, ref } from 'vue';
import type { DeviceRecord } from '#common/records/device.ts';
import { findDevice } from '#common/store/devices.ts';
import { onBus } from '#ui/core/messages/buses.ts';
import { onNotice } from '#ui/core/messages/renderer-ipc.ts';
import { saveSetting } from '#ui/core/messages/save-edits.ts';
import { onProfileSwitch, currentProfileAddress, type ProfileAddress } from '#ui/core/store/edits.ts';
import { store } from '#ui/core/store/store.ts';
import { interruptedPage, rememberInterruptedPage } from '../interrupted-page.ts';

export type SwitchStep = 'asking' | 'switching' | 'switched' | 'failed';

/** How long a controller may take to restart, in ms. */
const RESTART_TIMEOUT = 5000;
/** How long the result is shown, in ms. */
const RESULT_DURATION = 1500;

/** Controllers restart to switch between their USB modes: one for report rates up to 1000 Hz, one for higher rates. */
export function useReportRateSwitch() {
  /** The step that the dialog shows. Undefined while the dialog is closed. */
  const step = ref<SwitchStep>();
  const requiresConfirm = ref(true);
  /** The rate that the player has chosen, and the profile for it. Undefined if the controller restarts by itself. */
  let chosenRate: { address: ProfileAddress; rate: number } | undefined;
  let restartingDevice: Partial<DeviceRecord> = {};
  /** True if the pages of the restarting controller were open. They then open again after the restart. */
  let werePagesOpen = false;
  let stepTimer: ReturnType<typeof setTimeout> | undefined;

  /** Shows a step, or closes the dialog if there is none. All steps but the question end after a while. */
  function showStep(newStep?: SwitchStep): void {
    clearTimeout(stepTimer);
    step.value = newStep;
    if (newStep === 'switching') stepTimer = setTimeout(showStep, RESTART_TIMEOUT, 'failed');
    if (newStep === 'switched' || newStep === 'failed') stepTimer = setTimeout(showStep, RESULT_DURATION);
  }

  /** Saves the chosen rate, which makes the controller restart. */
  function confirm(): void {
    if (step.value !== 'asking') return;
    showStep('switching');
    if (chosenRate) saveSetting(chosenRate.address, 'BasicInfo.extend.reportRate', chosenRate.rate);
  }

  function openDialog(deviceId: string | undefined, asksFirst: boolean): void {
    restartingDevice = findDevice(store.state.AppModel, deviceId) ?? { deviceId };
    werePagesOpen = deviceId === currentProfileAddress()?.deviceId;
    requiresConfirm.value = asksFirst;
    showStep('asking');
    if (!asksFirst) confirm();
  }

  onBus('showReportRateDialog', ({ reportRate, requireConfirm = true }) => {
    const address = currentProfileAddress();
    chosenRate = address && { address, rate: reportRate };
    openDialog(address?.deviceId, requireConfirm);
  });
  // This notice announces a restart. An open dialog already shows that.
  onNotice('usbModeChanged', ({ deviceId }) => {
    if (step.value) return;
    chosenRate = undefined;
    openDialog(deviceId, false);
  });
  // The question whether to switch is about the previous profile, so it closes.
  onProfileSwitch(() => {
    if (step.value === 'asking') showStep();
  });

  /** Returns the controller while it's being read again after its restart. Otherwise, returns undefined. */
  function findRestartedDevice(): Partial<DeviceRecord> | undefined {
    const { deviceId, productType } = restartingDevice;
    const hasNotRestartedYet = findDevice(store.state.AppModel, deviceId) !== undefined;
    if (hasNotRestartedYet) return undefined;
    // A restart can change the id, so any controller of the same model counts.
    return store.getters.getLoadingDevices.find(
      (device) => device.deviceId === deviceId || device.productType === productType,
    );
  }

  // Controllers with several USB modes send this notice whenever they are read, not only after a restart.
  onNotice('ReportRateSwitchedNotice', () => {
    // The controller may also return late, while the dialog already shows a failure.
    const hasSwitchBegun = step.value && step.value !== 'asking';
    const restartedDevice = hasSwitchBegun && findRestartedDevice();
    if (!restartedDevice) return;
    // The device list opens the interrupted page again, which it finds by the controller's id.
    const page = werePagesOpen && interruptedPage.value;
    if (page && restartedDevice.deviceId)
      rememberInterruptedPage({ ...page, deviceId: restartedDevice.deviceId });
    showStep('switched');
  });
  onScopeDispose(() => clearTimeout(stepTimer));

  return { step, requiresConfirm, confirm, close: () => showStep() };
}
