import type { ModelName } from '#common/models.ts';
import { pathThrough, symmetric, type Point, points } from '../../../ui/widgets/pictures/outline.ts';
import { modelOf } from '../../../ui/widgets/pictures/bodies.ts';
import { fibres } from '../../../ui/widgets/pictures/lights.ts';
import { darker, faint, group, lighter, lightness, path, type Markup, type Paints } from '../kit/drawing.ts';
import type { Edition } from './editions.ts';

/** Plates that hold the keys in the middle. The shell cuts off what stands over. */
const shield = symmetric(points('500 180, 580 180!, 566 258, 540 300, 500 313'));
const visor = symmetric(points('500 180, 592 180!, 582 236, 560 272, 532 295, 500 300'));
const keystone = symmetric(points('500 180, 592 180!, 577 262, 548 290, 527 314, 522 346, 500 353'));
const tulip = [...fibres.right, ...points('612 430!, 392 430!'), ...fibres.left.toReversed()];

const panels: Partial<Record<ModelName, readonly Point[]>> = {
  V6: shield,
  V7: shield,
  Solvanta: shield,
  W4_8K: tulip,
  Z8MPro: shield,
  Z8M2: shield,
  P6S: visor,
  Z9Pro: keystone,
  Z9CE: keystone,
  Z9XS: keystone,
};

const panelOf = (folder: string): readonly Point[] | undefined => panels[modelOf(folder)];

/** The colour round the keys in the middle. */
export const panelColour = (folder: string, { shell, panel: colour }: Edition): string =>
  (panelOf(folder) && colour) || shell;

/** A polished plate let into the shell. */
export function panel(paints: Paints, folder: string, colour?: string): Markup {
  const plate = panelOf(folder);
  if (!plate || !colour) return '';
  const outline = pathThrough(plate);
  const isDark = lightness(colour) < 0.5;
  return (
    path(outline, { fill: 'none', stroke: faint('#000000', 0.35), 'stroke-width': 3.4 }) +
    path(outline, {
      fill: 'none',
      stroke: faint('#ffffff', 0.5),
      'stroke-width': 1.6,
      transform: 'translate(0 1.6)',
    }) +
    path(outline, {
      fill: paints.between(
        [0, 198],
        [0, 310],
        lighter(colour, isDark ? 0.26 : 0.6),
        [0.3, colour],
        darker(colour, isDark ? 0.4 : 0.1),
      ),
    }) +
    group(
      { 'clip-path': paints.clip(path(outline, {})) },
      path('M400 190H512L468 330H400Z', {
        fill: paints.between([0, 198], [0, 300], faint('#ffffff', isDark ? 0.14 : 0.5), '#ffffff00'),
      }),
    ) +
    path(outline, {
      fill: 'none',
      stroke: paints.between([0, 200], [0, 312], faint('#ffffff', 0.1), faint('#ffffff', 0.34)),
      'stroke-width': 0.8,
    })
  );
}
