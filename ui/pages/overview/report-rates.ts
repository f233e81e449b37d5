import type { MessageKey } from '#ui/locales/i18n.ts';
import {
  modelFacts,
  withRowsOfRelatives,
  addModelFacts,
  type ModelFacts,
  type ModelName,
} from '#common/models.ts';
import type { ProfilePath } from '#ui/core/store/edits.ts';

interface ReportRate {
  hertz: number;
  /** The rate through the controller's receiver, if that differs. */
  wirelessHertz?: number;
  /** What profiles store for this rate. */
  value: number;
}

export interface RateSetting {
  path: ProfilePath;
  rates: readonly ReportRate[];
  /** The `value` after a reset, and while the controller reports no rate. */
  defaultValue: number;
  /** The controller restarts to switch between a rate up to 1000 Hz and a higher one. */
  restartsAcross1000Hz?: boolean;
  tips?: MessageKey;
}

/** What most models store for a report rate, by the rate in hertz. */
const rateCodes: Readonly<Record<number, number>> = { 250: 0, 500: 1, 1000: 2, 4000: 4, 8000: 5 };

/**
 * For models that store a code instead of the rate itself. `lowerWirelessRates` are for rates that are lower through
 * the receiver: `{ 4000: 2000 }`.
 */
const codedRates = (
  offeredRates: readonly number[],
  lowerWirelessRates: Readonly<Record<number, number>> = {},
): RateSetting => ({
  path: 'BasicInfo.extend.reportRate',
  rates: offeredRates.map((hertz) => ({
    hertz,
    wirelessHertz: lowerWirelessRates[hertz],
    value: rateCodes[hertz]!,
  })),
  defaultValue: rateCodes[1000]!,
  tips: 'ReportRateTip',
});
const upTo8000: RateSetting = { ...codedRates([250, 1000, 4000, 8000]), restartsAcross1000Hz: true };

/** For models that store the rate in hertz. `ratesInHertzOf` adds the rates. */
const rateInHertz: RateSetting = { path: 'GlobalSetting.reportRate', rates: [], defaultValue: 1000 };

/** The rates of a model that stores them in hertz. Empty for all others, which keep the rates of their row below. */
function ratesInHertzOf(model: ModelName): { rates?: readonly ReportRate[] } {
  const { pollingRates }: ModelFacts = modelFacts[model];
  if (!pollingRates) return {};
  return { rates: pollingRates.map((rate) => ({ hertz: rate, value: rate })) };
}

export const rateSettings = addModelFacts(
  withRowsOfRelatives<RateSetting>({
    V6: codedRates([250, 500, 1000]),
    V7: codedRates([250, 1000, 4000], { 4000: 2000 }),
    Z9CE: upTo8000,
    H5ProCE: upTo8000,
    P6S: { ...rateInHertz, tips: 'ReportRateTip' },
    Z9XS: rateInHertz,
  }),
  ratesInHertzOf,
);

export function rateOrDefault({ rates, defaultValue }: RateSetting, stored: number): number {
  // Most models store 0 for 250 Hz. For those that store hertz, 0 means that there is no rate.
  const isZeroValid = rates.some(({ value }) => value === 0);
  const hasStoredRate = Boolean(stored) || isZeroValid;
  return hasStoredRate ? stored : defaultValue;
}

/**
 * Tells whether the controller has to restart for the new rate. If the new rate is above 1000 Hz, the player must
 * confirm the restart first. Both rates are given as profiles store them.
 */
export function rateSwitchOf(
  { rates, restartsAcross1000Hz }: RateSetting,
  currentValue: number,
  newValue: number,
): 'direct' | 'restart' | 'restart if confirmed' {
  const currentRate = rates.find(({ value }) => value === currentValue);
  const newRate = rates.find(({ value }) => value === newValue);
  // Another program may have set a rate that isn't offered here. If the controller then restarts, it reports so itself.
  if (!restartsAcross1000Hz || !currentRate || !newRate) return 'direct';
  const wasAbove1000Hz = currentRate.hertz > 1000;
  const willBeAbove1000Hz = newRate.hertz > 1000;
  if (wasAbove1000Hz === willBeAbove1000Hz) return 'direct';
  return willBeAbove1000Hz ? 'restart if confirmed' : 'restart';
}
