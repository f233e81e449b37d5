import { computed, nextTick } from 'vue';
import { Bus, onBus, type PageReset } from '#ui/core/messages/buses.ts';
import { useSection } from '#ui/core/sections/use-section.ts';
import { currentProfileAddress } from '#ui/core/store/edits.ts';
import { isSame } from '#ui/core/utils/plain-objects.ts';
import { rateOrDefault, rateSwitchOf, type RateSetting } from './report-rates.ts';

async function haveAllSucceeded(pendingResults: PageReset['pendingResults']): Promise<boolean> {
  try {
    const results = await Promise.all(pendingResults);
    return results.every(({ success }) => success);
  } catch {
    // `reset-page.ts` tells the player about failures.
    return false;
  }
}

/** Shows and changes the report rate. Rates are the numbers that profiles store, which aren't always in hertz. */
export function useReportRate(setting: RateSetting) {
  const { path, defaultValue } = setting;
  const { values, change } = useSection({ rate: { path, defaultValue } });
  const currentRate = computed(() => rateOrDefault(setting, values.rate));

  /** Changes the rate. If the controller has to restart for it, a dialog informs or asks the player first. */
  function chooseRate(rate: number): void {
    const rateSwitch = rateSwitchOf(setting, currentRate.value, rate);
    if (rateSwitch === 'direct') return change({ rate });
    const requireConfirm = rateSwitch === 'restart if confirmed';
    Bus.emit('showReportRateDialog', { reportRate: rate, requireConfirm });
  }

  /**
   * Resets the rate when all other settings of the page have been reset: the controller may restart for the new rate,
   * which would interrupt the other resets. If one of these fails, the rate stays as it is.
   */
  async function resetRateLast({ pendingResults: otherResets }: PageReset): Promise<void> {
    const profileAtReset = currentProfileAddress();
    // In this tick, the other parts of the page still add their resets to the list.
    await nextTick();
    if (!(await haveAllSucceeded(otherResets))) return;
    const isProfileStillOpen = isSame(profileAtReset, currentProfileAddress());
    if (isProfileStillOpen) chooseRate(defaultValue);
  }
  // If the controller may have to restart for a rate, the driver doesn't reset the rate together with the slot.
  if (setting.restartsAcross1000Hz) onBus('ResetPageSetting', (reset) => void resetRateLast(reset));

  return { currentRate, chooseRate };
}

/** For pages that don't show the rate, but where the player can reset the whole slot. */
export function includeRateInReset(setting?: RateSetting): void {
  // `useReportRate` has nothing to reset for other models.
  if (setting?.restartsAcross1000Hz) useReportRate(setting);
}
