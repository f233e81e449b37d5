import { onScopeDispose, ref } from 'vue';
import type { DeviceRecord } from '#common/records/device.ts';
import { findDevice } from '#common/store/devices.ts';
import { onBus } from '#ui/core/messages/buses.ts';
import { onNotice } from '#ui/core/messages/renderer-ipc.ts';
import { saveMember } from '#ui/core/messages/save-edits.ts';
import { onProfileSwitch, currentProfileAddress, type ProfileAddress } from '#ui/core/store/edits.ts';
import { store } from '#ui/core/store/store.ts';
import { interruptedPage, rememberInterruptedPage } from '../interrupted-page.ts';

export type SwitchStep = 'asking' | 'switching' | 'switched' | 'failed';

/** How long a controller may need to restart in another USB mode, in ms. */
const RESTART_TIMEOUT = 5000;
/** How long the result is shown, in ms. */
const RESULT_DURATION = 1500;

/**
 * For the dialog about the polling rate: some rates need another USB mode, for which the controller restarts. The
 * dialog is closed while there is no step.
 */
export function useReportRateSwitch() {
  const step = ref<SwitchStep>();
  const requiresConfirm = ref(true);
  /** The rate that the player has chosen. Undefined if the controller has switched by itself. */
  let chosenRate: { address: ProfileAddress; rate: number } | undefined;
  let restartingDevice: Partial<DeviceRecord> = {};
  let werePagesOpen = false;
  let stepTimer: ReturnType<typeof setTimeout> | undefined;

  function showStep(newStep?: SwitchStep): void {
    clearTimeout(stepTimer);
    step.value = newStep;
    if (newStep === 'switching') stepTimer = setTimeout(showStep, RESTART_TIMEOUT, 'failed');
    if (newStep === 'switched' || newStep === 'failed') stepTimer = setTimeout(showStep, RESULT_DURATION);
  }

  function confirm(): void {
    if (step.value !== 'asking') return;
    showStep('switching');
    if (chosenRate) saveMember(chosenRate.address, 'BasicInfo.extend.reportRate', chosenRate.rate);
  }

  function openDialog(
    rate: number | undefined,
    asksFirst: boolean,
    deviceId = currentProfileAddress()?.deviceId,
  ): void {
    const address = currentProfileAddress();
    chosenRate = address && rate !== undefined ? { address, rate } : undefined;
    restartingDevice = findDevice(store.state.AppModel, deviceId) ?? { deviceId };
    werePagesOpen = deviceId === address?.deviceId;
    requiresConfirm.value = asksFirst;
    showStep('asking');
    if (!asksFirst) confirm();
  }

  /**
   * The restarted controller, as soon as it is being read again. Its id can differ in the other USB mode, so another
   * controller of the same model counts, too. Undefined while the controller has not disconnected: it may have refused.
   */
  function findRestartedDevice(): Partial<DeviceRecord> | undefined {
    const { deviceId, productType } = restartingDevice;
    if (findDevice(store.state.AppModel, deviceId)) return undefined;
    return store.getters.getLoadingDevices.find(
      (device) => device.deviceId === deviceId || device.productType === productType,
    );
  }

  onBus('showReportRateDialog', ({ reportRate, requireConfirm = true }) =>
    openDialog(reportRate, requireConfirm),
  );
  // The question was about the previous profile.
  onProfileSwitch(() => step.value === 'asking' && showStep());
  onNotice('usbModeChanged', ({ deviceId }) => step.value ?? openDialog(undefined, false, deviceId));
  // Controllers with several USB modes send this whenever they are read, not only after a switch.
  onNotice('ReportRateSwitchedNotice', () => {
    // The controller may also return after the timeout, while the dialog shows a failure.
    const hasSwitchBegun = step.value && step.value !== 'asking';
    const restartedDevice = hasSwitchBegun && findRestartedDevice();
    if (!restartedDevice) return;
    // The id can be new, and the device list finds the page by it.
    const page = werePagesOpen && interruptedPage.value;
    if (page && restartedDevice.deviceId)
      rememberInterruptedPage({ ...page, deviceId: restartedDevice.deviceId });
    showStep('switched');
  });
  onScopeDispose(() => clearTimeout(stepTimer));

  return { step, requiresConfirm, confirm, close: () => showStep() };
}
