import type { Side } from '#common/records/profile.ts';
import type { MessageKey } from '#ui/locales/i18n.ts';
import { models, rowsFor, withFacts, type ResponseScale } from '#common/models.ts';
import type { DeadzoneField, ResponseKind } from '#ui/core/sections/response.ts';
import type { ModelWith } from '#ui/core/tables/pages.ts';

/** The tooltips of one trigger's settings. */
interface TriggerTips extends Partial<Record<DeadzoneField, MessageKey>> {
  /** The types of curve have tooltips. */
  curves?: boolean;
  /** The modes of the hair trigger have tooltips. */
  modes?: boolean;
}

interface TriggerRules extends Omit<ResponseKind, keyof ResponseScale> {
  /** In per cent: where the fixed range of a hair trigger can begin. Without it, the model has no such mode. */
  hairTriggerFrom?: number;
  /** The triggers can be switched between a long and a short travel, both at once. */
  hasTravelSwitch?: boolean;
  tips: Record<Side, TriggerTips>;
  /** The parts of the picture that show the triggers. */
  views: Record<Side, string>;
}

export type TriggerModel = TriggerRules & ResponseScale;

const zoneTips: TriggerTips = {
  Deadzone: 'TriggerMinMaxPhysicalPositionTips',
  AntiDeadzone: 'TriggerAntiDeadzoneTips',
  modes: true,
};
const allTips: TriggerTips = { ...zoneTips, curves: true };
const { Deadzone } = zoneTips;

/** The parts of the picture that show the triggers, by their upper edge. */
const viewsFrom = (top: number, left = 282, right = 500): Record<Side, string> => ({
  Left: `${left} ${top} 220 220`,
  Right: `${right} ${top} 220 220`,
});

/** For models that store dead zones in whole per cent. */
const inPercent: TriggerRules = {
  sliderSteps: { Deadzone: 1, AntiDeadzone: 1 },
  hairTriggerFrom: 1,
  tips: { Left: allTips, Right: zoneTips },
  views: viewsFrom(158),
};
/** For models that store dead zones in tenths of a per cent. */
const inPerMille: TriggerRules = {
  ...inPercent,
  sliderSteps: { Deadzone: 10, AntiDeadzone: 10 },
};

const newer: TriggerRules = {
  ...inPerMille,
  tips: { Left: { ...allTips, AntiDeadzone: Deadzone }, Right: zoneTips },
};

export const triggerModels = withFacts(
  rowsFor<ModelWith<'triggers'>, TriggerRules>({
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
    Z8MPro: { ...inPercent, hairTriggerFrom: 10, hasTravelSwitch: true, views: viewsFrom(100) },
    Z8M2: {
      ...inPercent,
      hairTriggerFrom: undefined,
      isPlain: true,
      tips: { Left: zoneTips, Right: zoneTips },
      views: viewsFrom(118),
    },
    P6S: { ...inPercent, views: viewsFrom(118) },
    Z9XS: { ...inPercent, tips: { Left: {}, Right: {} }, views: viewsFrom(118) },
  }),
  (name) => models[name].triggers,
);
