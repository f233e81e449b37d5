import type { Body } from '../../../ui/widgets/pictures/bodies.ts';
import { armWidth } from '../../../ui/widgets/pictures/key-shapes.ts';
import { circlePath } from '../../../ui/widgets/pictures/outline.ts';
import { withOpacity, group, path, type Markup, type Paints } from '../kit/drawing.ts';
import { smoothStep, type Relief } from '../kit/relief.ts';
import { drawLight, sampleSurface } from '../kit/lighting.ts';
import { cached } from '../kit/cached.ts';
import type { Edition } from './editions.ts';
import { finishOn } from './materials.ts';
import { moveTo, socket } from './sockets.ts';

/**
 * The path of a plus with round corners around the point 0, 0. `a` is the distance to the ends of its arms, `b` half
 * the width of an arm, and `c` the radius of the corners.
 */
const cross = (a: number, b: number, c = 3): string =>
  `M${-b} ${c - a}q0 ${-c} ${c} ${-c}H${b - c}q${c} 0 ${c} ${c}V${-b}H${a - c}q${c} 0 ${c} ${c}V${b - c}` +
  `q0 ${c} ${-c} ${c}H${b}V${a - c}q0 ${c} ${-c} ${c}H${c - b}q${-c} 0 ${-c} ${-c}V${b}H${c - a}` +
  `q${-c} 0 ${-c} ${-c}V${c - b}q0 ${-c} ${c} ${-c}H${-b}Z`;

/** What a D-pad looks like: its outline and its surface. */
interface Form {
  outline: string;
  relief: Relief;
}

/**
 * The forms of a D-pad, each with a hollow for the thumb in the middle. `r` is the distance to the ends of its arms,
 * and `half` half the width of an arm.
 */
const dPadForms: Record<Body['dPadForm'], (r: number, half: number) => Form> = {
  cross: (r, half) => ({
    outline: cross(r, half),
    relief(x, y) {
      const [alongArm, acrossArm] = [Math.max(Math.abs(x), Math.abs(y)), Math.min(Math.abs(x), Math.abs(y))];
      const depth = Math.max(Math.min(half - acrossArm, r - alongArm), half - alongArm);
      if (depth < -1.5) return NaN;
      const distance = Math.hypot(x, y);
      return 2.6 * smoothStep(-1.5, 3.5, depth) + 0.1 * distance - 0.6 * Math.exp(-((distance / half) ** 2));
    },
  }),
  /** A round bowl from which the arms stand out. */
  disc: (r, half) => ({
    outline: circlePath([0, 0], r + 2),
    relief(x, y) {
      const distance = Math.hypot(x, y);
      if (distance > r + 4) return NaN;
      const acrossArm = Math.min(Math.abs(x), Math.abs(y));
      const arms = 1.5 * smoothStep(half + 1.5, half - 1.5, acrossArm);
      return (
        arms +
        0.0022 * distance ** 2 -
        0.8 * Math.exp(-((distance / half) ** 2)) -
        4 * smoothStep(r - 1, r + 4, distance)
      );
    },
  }),
};

/** Draws the D-pad in its hole. */
export function dPad(paints: Paints, { dPad: at, reach: r, dPadForm }: Body, edition: Edition): Markup {
  const { shell, keys: colour } = edition;
  const { outline, relief } = dPadForms[dPadForm](r, r * armWidth);
  const finish = finishOn('satin', colour);
  const size = 2 * r + 6;
  return group(
    moveTo(at),
    socket(paints, r + 5, shell),
    path(outline, { fill: withOpacity('#000000', 0.6), transform: 'translate(0 4)' }),
    path(outline, { fill: colour }),
    group(
      { 'clip-path': paints.clip(path(outline, {})) },
      cached([dPadForm, r, finish], () =>
        drawLight(
          sampleSurface(relief, { x: -size / 2, y: -size / 2, width: size, height: size }, 1),
          () => finish,
        ),
      ),
    ),
  );
}
