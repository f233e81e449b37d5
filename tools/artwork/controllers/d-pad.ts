import type { Body } from '../../../ui/widgets/pictures/bodies.ts';
import { armWidth } from '../../../ui/widgets/pictures/key-shapes.ts';
import { circlePath } from '../../../ui/widgets/pictures/outline.ts';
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

interface Form {
  outline: string;
  relief: Relief;
}

/** Both have a hollow for the thumb in the middle. */
const forms: Record<Body['dPadForm'], (r: number, half: number) => Form> = {
  cross: (r, half) => ({
    outline: cross(r, half),
    relief(x, y) {
      const [far, near] = [Math.max(Math.abs(x), Math.abs(y)), Math.min(Math.abs(x), Math.abs(y))];
      const inside = Math.max(Math.min(half - near, r - far), half - far);
      if (inside < -1.5) return NaN;
      const way = Math.hypot(x, y);
      return 2.6 * smoothStep(-1.5, 3.5, inside) + 0.1 * way - 0.6 * Math.exp(-((way / half) ** 2));
    },
  }),
  /** A bowl with arms that stand out from it. */
  disc: (r, half) => ({
    outline: circlePath([0, 0], r + 2),
    relief(x, y) {
      const way = Math.hypot(x, y);
      if (way > r + 4) return NaN;
      const near = Math.min(Math.abs(x), Math.abs(y));
      const arms = 1.5 * smoothStep(half + 1.5, half - 1.5, near);
      return (
        arms + 0.0022 * way ** 2 - 0.8 * Math.exp(-((way / half) ** 2)) - 4 * smoothStep(r - 1, r + 4, way)
      );
    },
  }),
};

export function dPad(paints: Paints, { dPad: at, reach: r, dPadForm }: Body, edition: Edition): Markup {
  const { shell, keys: colour } = edition;
  const { outline, relief } = forms[dPadForm](r, r * armWidth);
  const finish = finishOn('satin', colour);
  const size = 2 * r + 6;
  return group(
    movedTo(at),
    socket(paints, r + 5, shell),
    path(outline, { fill: faint('#000000', 0.6), transform: 'translate(0 4)' }),
    path(outline, { fill: colour }),
    group(
      { 'clip-path': paints.clip(path(outline, {})) },
      remembered([dPadForm, r, finish], () =>
        lightOn(
          surfaceOf(relief, { x: -size / 2, y: -size / 2, width: size, height: size }, 1),
          () => finish,
        ),
      ),
    ),
  );
}
