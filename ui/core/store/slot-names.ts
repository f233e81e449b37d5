import type { DeviceRecord } from '#common/records/device.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import { t } from '#ui/locales/i18n.ts';
import { editedValue } from './edits.ts';

export const numberedSlots = [1, 2, 3, 4] as const;
export type NumberedSlot = (typeof numberedSlots)[number];

export const isNumbered = (slot: ProfileSlot | -1): slot is NumberedSlot => slot !== 'Shift' && slot !== -1;

/** The name that the player gave a slot; empty while it has none, and is shown by its number. */
export const customName = (device: DeviceRecord | undefined, slot: ProfileSlot): string =>
  ((device && editedValue({ deviceId: device.deviceId, slot }, 'ProfileName')) as string | undefined) ?? '';

export const slotName = (device: DeviceRecord | undefined, slot: ProfileSlot): string =>
  customName(device, slot) || t('ProfileTitle', [slot]);

/** True while a slot is still being read. Some controllers can already be used then. */
export const isLoading = (device: DeviceRecord | undefined, slot: ProfileSlot): boolean =>
  device?.profileLoadingState?.[slot] === true;

export const hasSeveralSlots = (device: DeviceRecord | undefined): boolean =>
  isLoading(device, 2) || Object.keys(device?.profile2 ?? {}).length > 0;
