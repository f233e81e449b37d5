import { withRowsOfRelatives } from '#common/models.ts';
import { pathThrough, symmetric, type Point, parsePoints } from '../../../ui/widgets/pictures/outline.ts';
import { modelOf } from '../../../ui/widgets/pictures/bodies.ts';
import { fibres } from '../../../ui/widgets/pictures/lights.ts';
import {
  darker,
  withOpacity,
  group,
  lighter,
  lightness,
  path,
  plainLineStyle,
  type Markup,
  type SvgDefs,
} from '../kit/drawing.ts';
import type { Edition } from './editions.ts';

// A panel is a plate around the home key, with a colour of its own. These are the outlines of panels. A point with an
// exclamation mark is a sharp corner.
const shield = symmetric(parsePoints('500 180, 580 180!, 566 258, 540 300, 500 313'));
const visor = symmetric(parsePoints('500 180, 592 180!, 582 236, 560 272, 532 295, 500 300'));
const keystone = symmetric(parsePoints('500 180, 592 180!, 577 262, 548 290, 527 314, 522 346, 500 353'));
const tulip = [...fibres.right, ...parsePoints('612 430!, 392 430!'), ...fibres.left.toReversed()];

const panelOutlines = withRowsOfRelatives<readonly Point[]>({
  V6: shield,
  V7: shield,
  W4_8K: tulip,
  Z8MPro: shield,
  Z8M2: shield,
  P6S: visor,
  Z9Pro: keystone,
  Z9CE: keystone,
  Z9XS: keystone,
});

/** Returns the colour of the panel, or of the shell if there is no panel. */
export function colourAroundHomeKey(assetsFolder: string, { shellColour, panelColour }: Edition): string {
  const hasPanel = panelOutlines[modelOf(assetsFolder)] !== undefined;
  return hasPanel && panelColour ? panelColour : shellColour;
}

/** Draws the groove around the panel: a dark line, and a little lower the edge of the shell, which catches light. */
function panelGroove(defs: SvgDefs, outline: string, shellColour: string): Markup {
  const [upperOpacity, lowerOpacity] = lightness(shellColour) < 0.5 ? [0.12, 0.3] : [0.5, 0.9];
  const edgeColour = defs.gradientBetween(
    [0, 200],
    [0, 340],
    withOpacity('#ffffff', upperOpacity),
    withOpacity('#ffffff', lowerOpacity),
  );
  const brightEdge = path(outline, { ...plainLineStyle(edgeColour, 2), transform: 'translate(0 1.3)' });
  const darkLine = path(outline, plainLineStyle('#050507', 2));
  return brightEdge + darkLine;
}

/** Draws the reflection of a lamp, which ends in a sharp line from the upper right to the lower left. */
function panelReflection(defs: SvgDefs, outline: string, panelColour: string): Markup {
  const strongest = withOpacity('#ffffff', lightness(panelColour) < 0.5 ? 0.12 : 0.5);
  const insidePanel = defs.clippedTo(outline);
  const fill = defs.gradientBetween([0, 198], [0, 310], strongest, withOpacity('#ffffff', 0));
  return group(insidePanel, path('M390 190H522Q496 262 440 330H390Z', { fill }));
}

/** Draws the panel around the home key. Returns '' for models and editions without a panel. */
export function panel(defs: SvgDefs, assetsFolder: string, edition: Edition): Markup {
  const { shellColour, panelColour: colour } = edition;
  const outlinePoints = panelOutlines[modelOf(assetsFolder)];
  if (!outlinePoints || !colour) return '';
  const outline = pathThrough(outlinePoints);
  const isDark = lightness(colour) < 0.5;
  const groove = panelGroove(defs, outline, shellColour);
  const surface = defs.gradientBetween(
    [0, 198],
    [0, 330],
    lighter(colour, isDark ? 0.16 : 0.5),
    [0.35, colour],
    darker(colour, isDark ? 0.45 : 0.12),
  );
  return groove + path(outline, { fill: surface }) + panelReflection(defs, outline, colour);
}
