import { commonReports, isComplete } from '../build2/reports.ts';
import type { VendorReports } from '../native-model.ts';
import type { ChangedSections } from '../record-storage.ts';

const OPEN_SLOT_AT = 18;
/** This byte changes whenever the profile of the open slot changes. */
const PROFILE_VERSION_AT = 36;

/**
 * The reports don't tell which sections have changed. `changedIn` returns all that can change with a slot, from 1 on.
 */
export const reportsP6S = (changedIn: (slot: number) => ChangedSections): VendorReports => ({
  ...commonReports,
  createChangeDetector() {
    let [lastSlot, lastVersion] = [-1, -1];
    return (report) => {
      if (!commonReports.isInput(report) || !isComplete(report)) return undefined;
      const [slot = 0, version = 0] = [report[OPEN_SLOT_AT], report[PROFILE_VERSION_AT]];
      if (slot === lastSlot && version === lastVersion) return undefined;
      const isOtherSlot = slot !== lastSlot;
      [lastSlot, lastVersion] = [slot, version];
      return isOtherSlot ? { slot: slot + 1 } : { sections: changedIn(slot + 1) };
    };
  },
});
