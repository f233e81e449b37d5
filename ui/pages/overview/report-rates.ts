import type { MessageKey } from '#ui/locales/i18n.ts';
import { models, someRows, withFacts, type ModelFacts } from '#common/models.ts';
import type { ProfilePath } from '#ui/core/store/edits.ts';

/** How often a controller can report its input: its polling rate. */
export interface ReportRate {
  hertz: number;
  /** The rate that results from this setting through the wireless receiver, if it differs. */
  wirelessHertz?: number;
  /** What profiles store for this rate. */
  value: number;
}

/** The report rates of a model. */
export interface ReportRates {
  /** Where profiles keep the rate. */
  path: ProfilePath;
  rates: readonly ReportRate[];
  /** The `value` that a reset sets, and that counts if the controller reports none. */
  defaultValue: number;
  /** The controller restarts when it switches between a rate up to 1000 Hz and one above. */
  restarts?: boolean;
  tips?: MessageKey;
}

/** Most models store the rate as one of these steps. */
const stepsByHertz: Readonly<Record<number, number>> = { 250: 0, 500: 1, 1000: 2, 4000: 4, 8000: 5 };
const rateAsStep = (hertz: number, wirelessHertz?: number): ReportRate => ({
  hertz,
  wirelessHertz,
  value: stepsByHertz[hertz]!,
});
const ratesAsSteps = (...hertz: number[]): ReportRates => ({
  path: 'BasicInfo.extend.reportRate',
  rates: hertz.map((rate) => rateAsStep(rate)),
  defaultValue: stepsByHertz[1000]!,
  tips: 'ReportRateTip',
});

/** For models that store the rate in Hz. Which rates they have is listed in `models`. */
const storedInHertz: ReportRates = { path: 'GlobalSetting.reportRate', rates: [], defaultValue: 1000 };
const ratesInHertz = ({ hertz }: ModelFacts): Pick<Partial<ReportRates>, 'rates'> =>
  hertz ? { rates: hertz.map((rate) => ({ hertz: rate, value: rate })) } : {};

const upTo8000: ReportRates = { ...ratesAsSteps(250, 1000, 4000, 8000), restarts: true };

export const reportRates = withFacts(
  someRows<ReportRates>({
    V6: ratesAsSteps(250, 500, 1000),
    V7: { ...ratesAsSteps(), rates: [rateAsStep(250), rateAsStep(1000), rateAsStep(4000, 2000)] },
    Z9CE: upTo8000,
    H5ProCE: upTo8000,
    P6S: { ...storedInHertz, tips: 'ReportRateTip' },
    Z9XS: storedInHertz,
  }),
  (name) => ratesInHertz(models[name]),
);

/** The stored value, or the default one if there is none. A stored 0 is a valid step, but means "none" in Hz. */
export function rateOrDefault({ rates, defaultValue }: ReportRates, stored: number): number {
  const isZeroValid = rates.some(({ value }) => value === 0);
  return stored || isZeroValid ? stored : defaultValue;
}

/** How a controller switches between two rates. "confirmed" is a restart that the player has to confirm first. */
export function rateSwitchOf(
  { rates, restarts }: ReportRates,
  currentValue: number,
  newValue: number,
): 'direct' | 'confirmed' | 'restart' {
  /** Undefined for a rate that isn't offered, such as one that another program has set. */
  const isAbove1000 = (value: number): boolean | undefined => {
    const rate = rates.find((offered) => offered.value === value);
    return rate && rate.hertz > 1000;
  };
  const [wasFast, willBeFast] = [isAbove1000(currentValue), isAbove1000(newValue)];
  if (!restarts || wasFast === undefined || wasFast === willBeFast) return 'direct';
  return willBeFast ? 'confirmed' : 'restart';
}
