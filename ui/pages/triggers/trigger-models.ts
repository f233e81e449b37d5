import type { Side } from '#common/records/profile.ts';
import type { MessageKey } from '#ui/locales/i18n.ts';
import { models, rowsFor, withFacts, type ResponseScale } from '#common/models.ts';
import type { DeadzoneField, ResponseKind } from '#ui/core/sections/response.ts';
import type { ModelWith } from '#ui/core/tables/pages.ts';

interface TabTips extends Partial<Record<DeadzoneField, MessageKey>> {
  /** The kinds of curve explain themselves. */
  curves?: boolean;
  /** So do those of the hair trigger. */
  modes?: boolean;
}

interface TriggerRules extends Omit<ResponseKind, keyof ResponseScale> {
  /** Where the range of a hair trigger can begin, in per cent. Without it, there is only one that adapts itself. */
  hairTriggerFrom?: number;
  /** How far the triggers go can be switched, for both at once. */
  hasTravelSwitch?: boolean;
  tips: Record<Side, TabTips>;
  /** The parts of the picture that show the triggers. */
  views: Record<Side, string>;
}

export type TriggerModel = TriggerRules & ResponseScale;

const zones: TabTips = {
  Deadzone: 'TriggerMinMaxPhysicalPositionTips',
  AntiDeadzone: 'TriggerAntiDeadzoneTips',
  modes: true,
};
const all: TabTips = { ...zones, curves: true };
const { Deadzone } = zones;

const viewsFrom = (top: number, left = 282, right = 500): Record<Side, string> => ({
  Left: `${left} ${top} 220 220`,
  Right: `${right} ${top} 220 220`,
});

const inPercent: TriggerRules = {
  sliderSteps: { Deadzone: 1, AntiDeadzone: 1 },
  hairTriggerFrom: 1,
  tips: { Left: all, Right: zones },
  views: viewsFrom(158),
};
const inPerMille: TriggerRules = {
  ...inPercent,
  sliderSteps: { Deadzone: 10, AntiDeadzone: 10 },
};

const newer: TriggerRules = {
  ...inPerMille,
  tips: { Left: { ...all, AntiDeadzone: Deadzone }, Right: zones },
};

export const triggerModels = withFacts(
  rowsFor<ModelWith<'triggers'>, TriggerRules>({
    V6: inPercent,
    Solvanta: {
      ...inPercent,
      hairTriggerFrom: 0,
      tips: { Left: { Deadzone, curves: true, modes: true }, Right: { modes: true } },
    },
    V7: { ...newer, tips: { ...newer.tips, Right: all } },
    Z9CE: { ...inPerMille, tips: { Left: all, Right: all } },
    H5ProCE: newer,
    Z9Pro: { ...inPercent, hairTriggerFrom: 10 },
    Z8MPro: { ...inPercent, hairTriggerFrom: 10, hasTravelSwitch: true, views: viewsFrom(100) },
    Z8M2: {
      ...inPercent,
      hairTriggerFrom: undefined,
      isPlain: true,
      tips: { Left: zones, Right: zones },
      views: viewsFrom(118),
    },
    P6S: { ...inPercent, views: viewsFrom(118) },
    Z9XS: { ...inPercent, tips: { Left: {}, Right: {} }, views: viewsFrom(118) },
  }),
  (name) => models[name].triggers,
);
