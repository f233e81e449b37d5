import { bodyOf } from '../../../ui/widgets/pictures/bodies.ts';
import {
  circle,
  darker,
  faint,
  group,
  lighter,
  line,
  path,
  type Markup,
  type Paints,
} from '../kit/drawing.ts';
import { signs } from '../kit/signs.ts';
import type { Edition } from './editions.ts';

export const wallpaperSize = { width: 180, height: 90 };

/** What a controller with a screen shows as it comes out of its box. */
export function wallpaper(paints: Paints, folder: string, { accent, ornament }: Edition): Markup {
  const fill = (paint: string): Markup => path('M0 0H180V90H0Z', { fill: paint });
  return [
    fill(paints.down(darker(accent, 0.55), '#08080d')),
    group({ transform: 'scale(.5) translate(-320 -235)' }, ornament?.(paints, bodyOf(folder)) ?? ''),
    fill(paints.round([0.5, 0.5], 0.6, faint('#08080d', 0.35), faint('#08080d', 0.75))),
    ...[40, 56, 72].map((r) => circle([90, 45], r, line(faint(accent, 16 / r - 0.1), 1.4))),
    group(
      { transform: 'translate(90 44) scale(3)' },
      path(signs.PS!, line(accent, 2.4)),
      path(signs.PS!, line(lighter(accent, 0.6), 0.7)),
    ),
  ].join('');
}
