import type { DeviceRecord } from '#common/records/device.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import { t } from '#ui/locales/i18n.ts';
import { editedValue } from './edits.ts';

export const numberedSlots = [1, 2, 3, 4] as const;
export type NumberedSlot = (typeof numberedSlots)[number];

/** False for the Shift layer, and for -1, which stands for "no controller". */
export const isNumberedSlot = (slot: ProfileSlot | -1): slot is NumberedSlot =>
  slot !== 'Shift' && slot !== -1;

/** The name that the player gave a slot, or an empty text. */
export function customSlotName(device: DeviceRecord | undefined, slot: ProfileSlot): string {
  if (!device) return '';
  const name = editedValue({ deviceId: device.deviceId, slot }, 'ProfileName') as string | undefined;
  return name ?? '';
}

export const slotName = (device: DeviceRecord | undefined, slot: ProfileSlot): string =>
  customSlotName(device, slot) || t('ProfileTitle', [slot]);

/** True if a slot is still being read. Some controllers are already listed before all their slots are read. */
export const isLoading = (device: DeviceRecord | undefined, slot: ProfileSlot): boolean =>
  device?.profileLoadingState?.[slot] === true;

export const hasSeveralSlots = (device: DeviceRecord | undefined): boolean =>
  isLoading(device, 2) || Object.keys(device?.profile2 ?? {}).length > 0;
