import { computed, nextTick } from 'vue';
import type { OperationResult } from '#common/records/reports.ts';
import { Bus, onBus } from '#ui/core/messages/buses.ts';
import { useSection } from '#ui/core/sections/use-section.ts';
import { openPlace } from '#ui/core/store/edits.ts';
import { isSame } from '#ui/core/utils/plain-records.ts';
import { rateOf, wayBetween, type ReportRates } from './report-rates.ts';

/** How often the controller reports, for a page that resets all. */
export function useReportRate(row: ReportRates) {
  const { values, change } = useSection({ rate: { at: row.at, otherwise: row.usual } });
  const current = computed(() => rateOf(row, values.rate));

  function choose(rate: number): void {
    const way = wayBetween(row, current.value, rate);
    if (way === 'direct') change({ rate });
    else Bus.emit('showReportRateDialog', { reportRate: rate, requireConfirm: way === 'confirmed' });
  }

  // Last of all, as the controller may restart for it. How the rest went, the player hears from the reset itself.
  if (row.restarts)
    onBus('ResetPageSetting', ({ answers }) => {
      const place = openPlace();
      const setBack = (results: OperationResult[]): void => {
        if (results.every(({ success }) => success) && isSame(place, openPlace())) choose(row.usual);
      };
      void nextTick(() => Promise.all(answers)).then(setBack, () => undefined);
    });

  return { current, choose };
}
