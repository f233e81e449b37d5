import { armWidth } from '../../../ui/widgets/pictures/key-shapes.ts';
import type { Point } from '../../../ui/widgets/pictures/outline.ts';
import { faint, group, path, type Markup, type Paints } from '../kit/drawing.ts';
import { smoothStep, type Relief } from '../kit/forms.ts';
import { lightOn, surfaceOf } from '../kit/relief.ts';
import { remembered } from '../kit/remembered.ts';
import type { Edition } from './editions.ts';
import { finishOn } from './materials.ts';
import { movedTo, socket } from './sockets.ts';

/** A plus with round corners: `a` to its ends, `b` half as wide as an arm. */
const cross = (a: number, b: number, c = 3): string =>
  `M${-b} ${c - a}q0 ${-c} ${c} ${-c}H${b - c}q${c} 0 ${c} ${c}V${-b}H${a - c}q${c} 0 ${c} ${c}V${b - c}` +
  `q0 ${c} ${-c} ${c}H${b}V${a - c}q0 ${c} ${-c} ${c}H${c - b}q${-c} 0 ${-c} ${-c}V${b}H${c - a}` +
  `q${-c} 0 ${-c} ${-c}V${c - b}q0 ${-c} ${c} ${-c}H${-b}Z`;

/** The arms rise towards their ends, round a hollow for the thumb. */
const rising =
  (r: number, half: number): Relief =>
  (x, y) => {
    const [far, near] = [Math.max(Math.abs(x), Math.abs(y)), Math.min(Math.abs(x), Math.abs(y))];
    const inside = Math.max(Math.min(half - near, r - far), half - far);
    if (inside < -1.5) return NaN;
    const way = Math.hypot(x, y);
    return 2.6 * smoothStep(-1.5, 3.5, inside) + 0.1 * way - 0.6 * Math.exp(-((way / half) ** 2));
  };

export function dPad(paints: Paints, at: Point, r: number, { shell, keys: colour }: Edition): Markup {
  const half = r * armWidth;
  const outline = cross(r, half);
  const finish = finishOn('satin', colour);
  return group(
    movedTo(at),
    socket(paints, r + 5, shell),
    path(cross(r + 1, half + 1), { fill: faint('#000000', 0.6), transform: 'translate(0 4)' }),
    path(outline, { fill: colour }),
    group(
      { 'clip-path': paints.clip(path(outline, {})) },
      remembered(['d-pad', r, finish], () =>
        lightOn(surfaceOf(rising(r, half), { x: -r, y: -r, width: 2 * r, height: 2 * r }, 1), () => finish),
      ),
    ),
  );
}
