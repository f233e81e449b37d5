import { computed, nextTick } from 'vue';
import type { OperationResult } from '#common/records/reports.ts';
import { Bus, onBus } from '#ui/core/messages/buses.ts';
import { useSection } from '#ui/core/sections/use-section.ts';
import { currentProfileAddress } from '#ui/core/store/edits.ts';
import { isSame } from '#ui/core/utils/plain-records.ts';
import { rateOrDefault, rateSwitchOf, type ReportRates } from './report-rates.ts';

/** The report rate of the current controller. For pages where a reset covers all settings, and so also this one. */
export function useReportRate(row: ReportRates) {
  const { values, change } = useSection({ rate: { path: row.path, defaultValue: row.defaultValue } });
  const current = computed(() => rateOrDefault(row, values.rate));

  function choose(rate: number): void {
    const rateSwitch = rateSwitchOf(row, current.value, rate);
    if (rateSwitch === 'direct') change({ rate });
    else Bus.emit('showReportRateDialog', { reportRate: rate, requireConfirm: rateSwitch === 'confirmed' });
  }

  // The controller may restart for its new rate. So the rate is reset last, and only after everything else has been
  // reset successfully. Failures are shown by the reset itself.
  if (row.restarts)
    onBus('ResetPageSetting', ({ answers }) => {
      const profile = currentProfileAddress();
      const resetRate = (results: OperationResult[]): void => {
        if (results.every(({ success }) => success) && isSame(profile, currentProfileAddress()))
          choose(row.defaultValue);
      };
      void nextTick(() => Promise.all(answers)).then(resetRate, () => undefined);
    });

  return { current, choose };
}
