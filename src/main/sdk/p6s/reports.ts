import { isWhole, usualReports } from '../build2/reports.ts';
import type { VendorReports } from '../native-model.ts';
import type { ChangedSections } from '../record-storage.ts';

const SLOT_AT = 18;
const SLOT_NUMBER_AT = 36;

/** The open slot is told, and a number that changes with its profile. */
export const reportsP6S = (changedIn: (slot: number) => ChangedSections): VendorReports => ({
  ...usualReports,
  watch() {
    let [slot, known] = [-1, -1];
    return (report) => {
      if (!usualReports.isInput(report) || !isWhole(report)) return undefined;
      const [open = 0, number = 0] = [report[SLOT_AT], report[SLOT_NUMBER_AT]];
      if (open === slot && number === known) return undefined;
      const isOther = open !== slot;
      [slot, known] = [open, number];
      return isOther ? { slot: open + 1 } : { changed: changedIn(open + 1) };
    };
  },
});
