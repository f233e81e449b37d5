import { bodyOf } from '../../../ui/widgets/pictures/bodies.ts';
import { signs } from '../../../ui/widgets/pictures/signs.ts';
import {
  circle,
  withOpacity,
  group,
  lighter,
  lightness,
  line,
  mix,
  path,
  type Markup,
  type Paints,
} from '../kit/drawing.ts';
import type { Edition } from './editions.ts';

/** The size of the screen in units of the drawing. */
export const screenSize = { width: 180, height: 90 };

/** Draws what the screen of a new controller shows. */
export function idleScreen(paints: Paints, folder: string, { accent, ornament, shell }: Edition): Markup {
  const fill = (paint: string): Markup => path('M0 0H180V90H0Z', { fill: paint });
  const isDark = lightness(shell) < 0.5;
  const background = isDark ? '#08080d' : '#f1f3f7';
  return [
    fill(paints.gradientDown(mix(background, accent, isDark ? 0.45 : 0), isDark ? background : '#c9ced9')),
    group({ transform: 'scale(.5) translate(-320 -235)' }, ornament?.(paints, bodyOf(folder)) ?? ''),
    fill(
      paints.radialGradient(
        [0.5, 0.5],
        0.6,
        withOpacity(background, 0.35),
        withOpacity(background, isDark ? 0.75 : 0),
      ),
    ),
    ...[40, 56, 72].map((r) => circle([90, 45], r, line(withOpacity(accent, 16 / r - 0.1), 1.4))),
    group(
      { transform: 'translate(90 44) scale(3)' },
      path(signs.PS!, line(accent, 2.4)),
      path(signs.PS!, line(lighter(accent, 0.6), 0.7)),
    ),
  ].join('');
}
