import { someRows } from '#common/models.ts';
import { pathThrough, symmetric, type Point, points } from '../../../ui/widgets/pictures/outline.ts';
import { modelOf } from '../../../ui/widgets/pictures/bodies.ts';
import { fibres } from '../../../ui/widgets/pictures/lights.ts';
import {
  darker,
  withOpacity,
  group,
  lighter,
  lightness,
  path,
  type Markup,
  type Paints,
} from '../kit/drawing.ts';
import type { Edition } from './editions.ts';

/** Outlines of the plates around the middle keys. What lies outside the shell is cut off. */
const shield = symmetric(points('500 180, 580 180!, 566 258, 540 300, 500 313'));
const visor = symmetric(points('500 180, 592 180!, 582 236, 560 272, 532 295, 500 300'));
const keystone = symmetric(points('500 180, 592 180!, 577 262, 548 290, 527 314, 522 346, 500 353'));
const tulip = [...fibres.right, ...points('612 430!, 392 430!'), ...fibres.left.toReversed()];

const panels = someRows<readonly Point[]>({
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

const panelOf = (folder: string): readonly Point[] | undefined => panels[modelOf(folder)];

/** The colour around the middle keys: that of the plate, or of the shell if there is no plate. */
export const panelColour = (folder: string, { shell, panel: colour }: Edition): string =>
  (panelOf(folder) && colour) || shell;

/** Draws the polished plate around the middle keys, if the controller has one. */
export function panel(paints: Paints, folder: string, { shell, panel: colour }: Edition): Markup {
  const plate = panelOf(folder);
  if (!plate || !colour) return '';
  const outline = pathThrough(plate);
  const isDark = lightness(colour) < 0.5;
  const [lowerOpacity, upperOpacity] = lightness(shell) < 0.5 ? [0.3, 0.12] : [0.9, 0.5];
  const drawEdge = (stroke: string, width: number, down = 0): Markup =>
    path(outline, {
      fill: 'none',
      stroke,
      'stroke-width': width,
      transform: down ? `translate(0 ${down})` : undefined,
    });
  return [
    drawEdge(
      paints.gradientBetween(
        [0, 200],
        [0, 340],
        withOpacity('#ffffff', upperOpacity),
        withOpacity('#ffffff', lowerOpacity),
      ),
      2,
      1.3,
    ),
    drawEdge('#050507', 2),
    path(outline, {
      fill: paints.gradientBetween(
        [0, 198],
        [0, 330],
        lighter(colour, isDark ? 0.16 : 0.5),
        [0.35, colour],
        darker(colour, isDark ? 0.45 : 0.12),
      ),
    }),
    group(
      { 'clip-path': paints.clip(path(outline, {})) },
      // The reflection of the lamp above, which ends in a sharp line.
      path('M390 190H522Q496 262 440 330H390Z', {
        fill: paints.gradientBetween(
          [0, 198],
          [0, 310],
          withOpacity('#ffffff', isDark ? 0.12 : 0.5),
          '#ffffff00',
        ),
      }),
    ),
  ].join('');
}
