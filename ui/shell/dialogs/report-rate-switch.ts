import { onScopeDispose, ref } from 'vue';
import type { DeviceRecord } from '#common/records/device.ts';
import { findDevice } from '#common/store/devices.ts';
import { onBus } from '#ui/core/messages/buses.ts';
import { onNotice } from '#ui/core/messages/renderer-ipc.ts';
import { saveMember } from '#ui/core/messages/save-edits.ts';
import { onOtherProfile, openPlace, type ProfilePlace } from '#ui/core/store/edits.ts';
import { store } from '#ui/core/store/store.ts';

export type SwitchStep = 'asking' | 'switching' | 'switched' | 'failed';

/** The controller restarts in another USB mode, in ms. */
const LONGEST_RESTART = 5000;
const RESULT_STAYS = 1500;

/** Who is back, and had its pages open when it went. */
export const restartedId = ref<string>();

/** Leads a controller from one class of polling rates to the other. Without a step there is nothing to show. */
export function reportRateSwitch() {
  const step = ref<SwitchStep>();
  const requiresConfirm = ref(true);
  /** None when the controller has begun by itself. */
  let wish: { place: ProfilePlace; rate: number } | undefined;
  let restarting: Partial<DeviceRecord> = {};
  let wasOpen = false;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function show(next?: SwitchStep): void {
    clearTimeout(timer);
    step.value = next;
    if (next === 'switching') timer = setTimeout(show, LONGEST_RESTART, 'failed');
    if (next === 'switched' || next === 'failed') timer = setTimeout(show, RESULT_STAYS);
  }

  function confirm(): void {
    if (step.value !== 'asking') return;
    show('switching');
    if (wish) saveMember(wish.place, 'BasicInfo.extend.reportRate', wish.rate);
  }

  function open(rate: number | undefined, asksFirst: boolean, deviceId = openPlace()?.deviceId): void {
    const place = openPlace();
    wish = place && rate !== undefined ? { place, rate } : undefined;
    restarting = findDevice(store.state.AppModel, deviceId) ?? { deviceId };
    wasOpen = deviceId === place?.deviceId;
    requiresConfirm.value = asksFirst;
    show('asking');
    if (!asksFirst) confirm();
  }

  /** One that refuses the new rate stays. With another one, it can come back under another id. */
  function returned(): Partial<DeviceRecord> | undefined {
    const { deviceId, productType } = restarting;
    const isOfIt = (one: Partial<DeviceRecord>): boolean =>
      one.deviceId === deviceId || one.productType === productType;
    return findDevice(store.state.AppModel, deviceId)
      ? undefined
      : store.getters.getLoadingDevices.find(isOfIt);
  }

  onBus('showReportRateDialog', ({ reportRate, requireConfirm = true }) => open(reportRate, requireConfirm));
  // The question was about the last one.
  onOtherProfile(() => step.value === 'asking' && show());
  onNotice('usbModeChanged', ({ deviceId }) => step.value ?? open(undefined, false, deviceId));
  // Every controller that loads sends it, also while nothing has been switched yet.
  onNotice('ReportRateSwitchedNotice', () => {
    const back = step.value && step.value !== 'asking' && returned();
    if (!back) return;
    if (wasOpen) restartedId.value = back.deviceId;
    show('switched');
  });
  onScopeDispose(() => clearTimeout(timer));

  return { step, requiresConfirm, confirm, close: () => show() };
}
