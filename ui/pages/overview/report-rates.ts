import type { MessageKey } from '#ui/locales/i18n.ts';
import { models, someRows, withFacts, type ModelFacts } from '#common/models.ts';
import type { ProfileWay } from '#ui/core/store/edits.ts';

export interface ReportRate {
  hertz: number;
  /** What comes of it through the receiver. */
  wirelessHertz?: number;
  /** As it is stored. */
  value: number;
}

export interface ReportRates {
  /** Where profiles keep it. */
  at: ProfileWay;
  rates: readonly ReportRate[];
  /** That of a controller that tells none, and after a reset. */
  usual: number;
  /** Between the rates up to 1000 Hz and those above, the controller restarts. */
  restarts?: boolean;
  tips?: MessageKey;
}

const steps: Readonly<Record<number, number>> = { 250: 0, 500: 1, 1000: 2, 4000: 4, 8000: 5 };
const step = (hertz: number, wirelessHertz?: number): ReportRate => ({
  hertz,
  wirelessHertz,
  value: steps[hertz]!,
});
const inSteps = (...offered: number[]): ReportRates => ({
  at: 'BasicInfo.extend.reportRate',
  rates: offered.map((hertz) => step(hertz)),
  usual: steps[1000]!,
  tips: 'ReportRateTip',
});
/** Which ones it has is known of each model that keeps them so. */
const inHertz: ReportRates = { at: 'GlobalSetting.reportRate', rates: [], usual: 1000 };
const ratesIn = ({ hertz }: ModelFacts): Pick<Partial<ReportRates>, 'rates'> =>
  hertz ? { rates: hertz.map((one) => ({ hertz: one, value: one })) } : {};

const fast: ReportRates = { ...inSteps(250, 1000, 4000, 8000), restarts: true };

export const reportRates = withFacts(
  someRows<ReportRates>({
    V6: inSteps(250, 500, 1000),
    V7: { ...inSteps(), rates: [step(250), step(1000), step(4000, 2000)] },
    Z9CE: fast,
    H5ProCE: fast,
    P6S: { ...inHertz, tips: 'ReportRateTip' },
    Z9XS: inHertz,
  }),
  (name) => ratesIn(models[name]),
);

/** Zero is a step for some, and nothing at all for those that count in hertz. */
export const rateOf = ({ rates, usual }: ReportRates, stored: number): number =>
  stored || rates.some(({ value }) => !value) ? stored : usual;

/** How a controller gets from one rate to another: at once, or by a restart that may have to be confirmed. */
export function wayBetween(
  { rates, restarts }: ReportRates,
  from: number,
  to: number,
): 'direct' | 'confirmed' | 'restart' {
  const isFast = (value: number): boolean | undefined => {
    const rate = rates.find((one) => one.value === value);
    return rate && rate.hertz > 1000;
  };
  const [before, after] = [isFast(from), isFast(to)];
  if (!restarts || before === undefined || before === after) return 'direct';
  return after ? 'confirmed' : 'restart';
}
