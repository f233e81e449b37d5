import { rowsFor, withFacts } from '#common/models.ts';
import type { Deadzone, Side } from '#common/records/profile.ts';
import type { InputResponse, ResponseKind } from '#ui/core/sections/response.ts';
import { stickResponses } from '#ui/core/sections/stick-responses.ts';
import type { ModelWith } from '#ui/core/tables/pages.ts';
import { ByThemes, type EditionLayout } from '#ui/widgets/pictures/edition-layouts.ts';

/** Settings that can have tooltips. The last two are among the advanced settings. */
export type StickTip = 'zones' | 'curves' | 'traces' | 'advanced' | 'output' | 'outputZone';

interface StickRules {
  /** The parts of the picture that show the sticks. Some editions have their own in `ByThemes`. */
  views: EditionLayout['Sticks'];
  /** The settings with tooltips. */
  tips: readonly StickTip[];
  /** A note on the page warns of a dead zone that is too small for the stick to return to its centre. */
  warnsOfSmallDeadzone: boolean;
  /** The player can choose what a stick acts as in the game. */
  hasOutput: boolean;
  /** A stick that acts as a mouse has a speed. */
  hasMouseSpeed: boolean;
  /** The advanced settings also have the range of the output. */
  hasOutputRange?: boolean;
  /** The sticks for which the points of a custom curve can also be typed. */
  pointFields?: readonly Side[];
  /** The player can choose the resolution with which the controller reports its sticks. */
  hasResolution?: boolean;
  /** The player can correct the sticks' centres. */
  hasCentre?: boolean;
  /** For controllers that may report invalid values: takes the place of those. */
  fallback?: InputResponse;
}

export type StickModel = StickRules & ResponseKind;

const viewsOf = (left: string, right: string): StickRules['views'] => ({
  Left: { ViewBox: left },
  Right: { ViewBox: right },
});

const basic: StickRules = {
  views: viewsOf('282 158 230 230', '463 230 230 230'),
  tips: ['zones', 'curves', 'traces', 'output'],
  warnsOfSmallDeadzone: true,
  hasOutput: true,
  hasMouseSpeed: true,
};

const advanced: StickRules = {
  ...basic,
  pointFields: ['Left', 'Right'],
  hasResolution: true,
  hasCentre: true,
};

const levelSticks = viewsOf('325 214 232 232', '472 214 232 232');
const offsetSticks = viewsOf('272 161 232 232', '461 226 232 232');

/** A response with a linear curve through these points, in per cent. */
const linearResponse = (deadzone: Deadzone, xs: readonly number[], ys = xs): InputResponse => ({
  deadzone,
  curve: { type: 0, curvature: 100, points: xs.map((x, index) => ({ x, y: ys[index]! })) },
});

export const stickModels = withFacts(
  rowsFor<ModelWith<'sticks'>, StickRules>({
    V6: basic,
    Solvanta: { ...basic, tips: ['traces'], warnsOfSmallDeadzone: false, hasMouseSpeed: false },
    V7: basic,
    Z9CE: { ...advanced, views: levelSticks, tips: [...basic.tips, 'advanced', 'outputZone'] },
    H5ProCE: { ...advanced, views: ByThemes['H5ProCE/H5Pro']!.Sticks },
    W4_8K: { ...advanced, views: ByThemes['W4_8K/Black']!.Sticks, pointFields: ['Left'], hasCentre: false },
    Z9Pro: { ...basic, views: levelSticks },
    Z8MPro: { ...basic, views: viewsOf('272 160 232 232', '461 226 232 232') },
    Z8M2: { ...basic, views: offsetSticks, hasOutput: false },
    P6S: {
      ...advanced,
      views: offsetSticks,
      tips: [...basic.tips, 'outputZone'],
      hasOutputRange: true,
      hasResolution: false,
      fallback: linearResponse(
        { beginDeadzone: 50, endDeadzone: 1000, beginAntiDeadzone: 0, endAntiDeadzone: 1000 },
        [17, 33, 55, 77, 93],
        [7, 26, 50, 74, 93],
      ),
    },
    Z9XS: {
      ...basic,
      views: viewsOf('339 228 202 202', '486 228 202 202'),
      tips: [],
      hasOutput: false,
      fallback: linearResponse(
        { beginDeadzone: 10, endDeadzone: 100, beginAntiDeadzone: 10, endAntiDeadzone: 100 },
        [10, 32, 55, 77, 100],
      ),
    },
  }),
  (name) => stickResponses[name],
);
