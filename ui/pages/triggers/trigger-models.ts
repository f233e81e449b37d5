import type { MessageKey } from '#ui/locales/i18n.ts';
import { models, type ModelName } from '#common/models.ts';
import type { DeadzoneField, ResponseKind } from '#ui/core/sections/response.ts';
import type { Side } from '#ui/core/sections/side.ts';

interface TabTips extends Partial<Record<DeadzoneField, MessageKey>> {
  /** The kinds of curve explain themselves. */
  curves?: boolean;
}

export interface TriggerModel extends ResponseKind {
  /** Where the range of a hair trigger can begin, in per cent. */
  hairTriggerFrom: number;
  tips: Record<Side, TabTips>;
  /** The parts of the picture that show the triggers. */
  views: Record<Side, string>;
}

const zones: TabTips = {
  Deadzone: 'TriggerMinMaxPhysicalPositionTips',
  AntiDeadzone: 'TriggerAntiDeadzoneTips',
};
const all: TabTips = { ...zones, curves: true };

const inPercent: TriggerModel = {
  ...models.V6.triggers,
  sliderStep: 1,
  hairTriggerFrom: 1,
  tips: { Left: all, Right: zones },
  views: { Left: '282 158 220 220', Right: '500 158 220 220' },
};
const inPerMille: TriggerModel = { ...inPercent, ...models.Z9CE.triggers, sliderStep: 10 };

const newer: TriggerModel = {
  ...inPerMille,
  tips: { Left: { ...all, AntiDeadzone: zones.Deadzone }, Right: zones },
};

export const triggerModels = {
  V6: inPercent,
  Z9CE: { ...inPerMille, tips: { Left: all, Right: all } },
  H5ProCE: newer,
  W4_8K: newer,
} satisfies Partial<Record<ModelName, TriggerModel>>;
