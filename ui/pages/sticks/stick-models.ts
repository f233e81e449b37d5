import { rowsFor, withFacts } from '#common/models.ts';
import type { Deadzone, Side } from '#common/records/profile.ts';
import type { InputResponse, ResponseKind } from '#ui/core/sections/response.ts';
import { stickResponses } from '#ui/core/sections/stick-responses.ts';
import type { ModelWith } from '#ui/core/tables/pages.ts';
import { ByThemes, type EditionLayout } from '#ui/widgets/pictures/edition-layouts.ts';

/** What explains itself: on the page, and among the advanced settings. */
export type StickTip = 'zones' | 'curves' | 'traces' | 'advanced' | 'output' | 'outputZone';

interface StickRules {
  /** The parts of the picture that show the sticks, for editions that don't name their own. */
  views: EditionLayout['Sticks'];
  tips: readonly StickTip[];
  /** Warns of a dead zone that is too small for the stick to come to rest. */
  hasWarning: boolean;
  /** What a stick does in the game can be chosen. */
  hasOutput: boolean;
  /** A stick that is a mouse has a speed. */
  hasMouseSpeed: boolean;
  /** The range of the output is among the advanced settings, too. */
  hasOutputRange?: boolean;
  /** The tabs where the points of a custom curve can be typed, too. */
  pointFields?: readonly Side[];
  /** How finely the controller reports its sticks can be chosen. */
  hasResolution?: boolean;
  /** Where a stick rests can be corrected. */
  hasCentre?: boolean;
  /** The controller may give values that make no sense. These take their place. */
  standIn?: InputResponse;
}

export type StickModel = StickRules & ResponseKind;

const view = (left: string, right: string): StickRules['views'] => ({
  Left: { ViewBox: left },
  Right: { ViewBox: right },
});

const coarse: StickRules = {
  views: view('282 158 230 230', '463 230 230 230'),
  tips: ['zones', 'curves', 'traces', 'output'],
  hasWarning: true,
  hasOutput: true,
  hasMouseSpeed: true,
};

const fine: StickRules = {
  ...coarse,
  pointFields: ['Left', 'Right'],
  hasResolution: true,
  hasCentre: true,
};

const levelSticks = view('325 214 232 232', '472 214 232 232');
const lowLeftStick = view('272 161 232 232', '461 226 232 232');

const straight = (deadzone: Deadzone, xs: readonly number[], ys = xs): InputResponse => ({
  deadzone,
  curve: { type: 0, curvature: 100, points: xs.map((x, index) => ({ x, y: ys[index]! })) },
});

export const stickModels = withFacts(
  rowsFor<ModelWith<'sticks'>, StickRules>({
    V6: coarse,
    Solvanta: { ...coarse, tips: ['traces'], hasWarning: false, hasMouseSpeed: false },
    V7: coarse,
    Z9CE: { ...fine, views: levelSticks, tips: [...coarse.tips, 'advanced', 'outputZone'] },
    H5ProCE: { ...fine, views: ByThemes['H5ProCE/H5Pro']!.Sticks },
    W4_8K: { ...fine, views: ByThemes['W4_8K/Black']!.Sticks, pointFields: ['Left'], hasCentre: false },
    Z9Pro: { ...coarse, views: levelSticks },
    Z8MPro: { ...coarse, views: view('272 160 232 232', '461 226 232 232') },
    Z8M2: { ...coarse, views: lowLeftStick, hasOutput: false },
    P6S: {
      ...fine,
      views: lowLeftStick,
      tips: [...coarse.tips, 'outputZone'],
      hasOutputRange: true,
      hasResolution: false,
      standIn: straight(
        { beginDeadzone: 50, endDeadzone: 1000, beginAntiDeadzone: 0, endAntiDeadzone: 1000 },
        [17, 33, 55, 77, 93],
        [7, 26, 50, 74, 93],
      ),
    },
    Z9XS: {
      ...coarse,
      views: view('339 228 202 202', '486 228 202 202'),
      tips: [],
      hasOutput: false,
      standIn: straight(
        { beginDeadzone: 10, endDeadzone: 100, beginAntiDeadzone: 10, endAntiDeadzone: 100 },
        [10, 32, 55, 77, 100],
      ),
    },
  }),
  (name) => stickResponses[name],
);
