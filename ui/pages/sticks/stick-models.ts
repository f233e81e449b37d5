import { modelTableFor, addModelFacts } from '#common/models.ts';
import type { Deadzone, Side } from '#common/records/profile.ts';
import type { InputResponse, ResponseKind } from '#ui/core/sections/response.ts';
import { stickResponses } from '#ui/core/sections/stick-responses.ts';
import type { ModelWithPage } from '#ui/core/tables/pages.ts';
import { ByThemes, type EditionLayout } from '#ui/widgets/pictures/edition-layouts.ts';

/** The settings that can have tooltips. `output` and `outputZone` are among the advanced settings. */
export type StickTip = 'zones' | 'curves' | 'traces' | 'advanced' | 'output' | 'outputZone';

interface StickOptions {
  /** The parts of the picture that show the sticks. Some editions have their own in `ByThemes`. */
  views: EditionLayout['Sticks'];
  tips: readonly StickTip[];
  warnsOfSmallDeadzone: boolean;
  hasOutput: boolean;
  hasMouseSpeed: boolean;
  /** The advanced settings also show the range of the output. */
  hasOutputRange?: boolean;
  /** The sticks for which the player can also type the points of a custom curve. */
  pointFields?: readonly Side[];
  /** The player can choose how finely the controller reports the position of its sticks. */
  hasResolution?: boolean;
  hasCentreAdjustment?: boolean;
  /** For models that may report invalid values: the response that replaces those. */
  ownDefaultResponse?: InputResponse;
}

export type StickModel = StickOptions & ResponseKind;

const viewsOf = (left: string, right: string): StickOptions['views'] => ({
  Left: { ViewBox: left },
  Right: { ViewBox: right },
});

const basic: StickOptions = {
  views: viewsOf('282 158 230 230', '463 230 230 230'),
  tips: ['zones', 'curves', 'traces', 'output'],
  warnsOfSmallDeadzone: true,
  hasOutput: true,
  hasMouseSpeed: true,
};

const advanced: StickOptions = {
  ...basic,
  pointFields: ['Left', 'Right'],
  hasResolution: true,
  hasCentreAdjustment: true,
};

const levelSticks = viewsOf('325 214 232 232', '472 214 232 232');
const offsetSticks = viewsOf('272 161 232 232', '461 226 232 232');

/** A response with the curve type 0, the straight line. The points are in per cent. */
const linearResponse = (deadzone: Deadzone, xs: readonly number[], ys = xs): InputResponse => ({
  deadzone,
  curve: { type: 0, curvature: 100, points: xs.map((x, index) => ({ x, y: ys[index]! })) },
});

export const stickModels = addModelFacts(
  modelTableFor<ModelWithPage<'sticks'>, StickOptions>({
    V6: basic,
    Solvanta: { ...basic, tips: ['traces'], warnsOfSmallDeadzone: false, hasMouseSpeed: false },
    V7: basic,
    Z9CE: { ...advanced, views: levelSticks, tips: [...basic.tips, 'advanced', 'outputZone'] },
    H5ProCE: { ...advanced, views: ByThemes['H5ProCE/H5Pro']!.Sticks },
    W4_8K: {
      ...advanced,
      views: ByThemes['W4_8K/Black']!.Sticks,
      pointFields: ['Left'],
      hasCentreAdjustment: false,
    },
    Z9Pro: { ...basic, views: levelSticks },
    Z8MPro: { ...basic, views: viewsOf('272 160 232 232', '461 226 232 232') },
    Z8M2: { ...basic, views: offsetSticks, hasOutput: false },
    P6S: {
      ...advanced,
      views: offsetSticks,
      tips: [...basic.tips, 'outputZone'],
      hasOutputRange: true,
      hasResolution: false,
      ownDefaultResponse: linearResponse(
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
      ownDefaultResponse: linearResponse(
        { beginDeadzone: 10, endDeadzone: 100, beginAntiDeadzone: 10, endAntiDeadzone: 100 },
        [10, 32, 55, 77, 100],
      ),
    },
  }),
  (name) => stickResponses[name],
);
