import type { ProfileSlot } from '#common/records/profile.ts';
import { commonReports, isComplete } from '../build2/reports.ts';
import type { VendorReports } from '../native-model.ts';
import type { ChangedSections } from '../record-storage.ts';
import { slotsP6S } from './slots.ts';

/** The offset of the byte with the open slot's index in `slotsP6S`. */
const OPEN_SLOT_AT = 18;
const PROFILE_CHECKSUM_AT = 36;

/**
 * The reports of the P6S. Input reports have a checksum of the open slot. A new checksum doesn't tell which sections
 * have changed, so all sections from `sectionsOfSlot` count as changed.
 */
export const reportsP6S = (sectionsOfSlot: (slot: ProfileSlot) => ChangedSections): VendorReports => ({
  ...commonReports,
  createChangeDetector() {
    let lastSlotIndex: number | undefined;
    let lastChecksum: number | undefined;
    return (report) => {
      if (!commonReports.isInput(report) || !isComplete(report)) return undefined;
      const slotIndex = report[OPEN_SLOT_AT]!;
      const checksum = report[PROFILE_CHECKSUM_AT]!;
      // The first report also counts as a switch, as it tells which slot is open.
      const hasSwitched = slotIndex !== lastSlotIndex;
      const hasNewChecksum = checksum !== lastChecksum;
      lastSlotIndex = slotIndex;
      lastChecksum = checksum;
      const slot = slotsP6S[slotIndex];
      // After a switch, the checksum is that of another slot, and says nothing about changes.
      if (hasSwitched) return { slot };
      return slot && hasNewChecksum ? { sections: sectionsOfSlot(slot) } : undefined;
    };
  },
});
