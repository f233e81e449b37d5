import type { Side } from '#common/records/profile.ts';
import type { MessageKey } from '#ui/locales/i18n.ts';
import { modelFacts, modelTableFor, addModelFacts, type ResponseScale } from '#common/models.ts';
import type { DeadzoneField, ResponseKind } from '#ui/core/sections/response.ts';
import type { ModelWithPage } from '#ui/core/tables/pages.ts';

interface TriggerTips extends Partial<Record<DeadzoneField, MessageKey>> {
  curves?: boolean;
  modes?: boolean;
}

interface TriggerOptions extends Omit<ResponseKind, keyof ResponseScale> {
  /** In per cent, where the fixed range of a hair trigger can begin. Undefined for models without this range. */
  hairTriggerFrom?: number;
  /** The player can turn automatic calibration on and off. Profiles store this switch as `fastTrigger`. */
  hasAutoCalibration?: boolean;
  tips: Record<Side, TriggerTips>;
  views: Record<Side, string>;
}

export type TriggerModel = TriggerOptions & ResponseScale;

const zoneTips: TriggerTips = {
  Deadzone: 'TriggerMinMaxPhysicalPositionTips',
  AntiDeadzone: 'TriggerAntiDeadzoneTips',
  modes: true,
};
const allTips: TriggerTips = { ...zoneTips, curves: true };
const { Deadzone } = zoneTips;

const viewsFrom = (top: number): Record<Side, string> => ({
  Left: `282 ${top} 220 220`,
  Right: `500 ${top} 220 220`,
});

/** For models that store dead zones in whole per cent. */
const inPercent: TriggerOptions = {
  sliderSteps: { Deadzone: 1, AntiDeadzone: 1 },
  hairTriggerFrom: 1,
  tips: { Left: allTips, Right: zoneTips },
  views: viewsFrom(158),
};
/** For models that store dead zones in tenths of a per cent. */
const inPerMille: TriggerOptions = {
  ...inPercent,
  sliderSteps: { Deadzone: 10, AntiDeadzone: 10 },
};

const newer: TriggerOptions = {
  ...inPerMille,
  tips: { Left: { ...allTips, AntiDeadzone: Deadzone }, Right: zoneTips },
};

export const triggerModels = addModelFacts(
  modelTableFor<ModelWithPage<'triggers'>, TriggerOptions>({
    V6: inPercent,
    Solvanta: {
      ...inPercent,
      hairTriggerFrom: 0,
      tips: { Left: { Deadzone, curves: true, modes: true }, Right: { modes: true } },
    },
    V7: { ...newer, tips: { ...newer.tips, Right: allTips } },
    Z9CE: { ...inPerMille, tips: { Left: allTips, Right: allTips } },
    H5ProCE: newer,
    Z9Pro: { ...inPercent, hairTriggerFrom: 10 },
    Z8MPro: { ...inPercent, hairTriggerFrom: 10, hasAutoCalibration: true, views: viewsFrom(100) },
    Z8M2: {
      ...inPercent,
      hairTriggerFrom: undefined,
      hasNoCurve: true,
      tips: { Left: zoneTips, Right: zoneTips },
      views: viewsFrom(118),
    },
    P6S: { ...inPercent, views: viewsFrom(118) },
    Z9XS: { ...inPercent, tips: { Left: {}, Right: {} }, views: viewsFrom(118) },
  }),
  (name) => modelFacts[name].triggers,
);
