import type { Body } from '../../../ui/widgets/pictures/bodies.ts';
import { armHalfWidthShare } from '../../../ui/widgets/pictures/key-shapes.ts';
import { circlePath } from '../../../ui/widgets/pictures/outline.ts';
import { withOpacity, group, path, type Markup, type SvgDefs } from '../kit/drawing.ts';
import { OUTSIDE, smoothFall, smoothRise, type Relief } from '../kit/relief.ts';
import { drawShading, sampleSurface, type Finish } from '../kit/lighting.ts';
import { memoize } from '../kit/memoize.ts';
import type { Edition } from './editions.ts';
import { finishOn } from './materials.ts';
import { movedTo, socket } from './sockets.ts';

/** The size of a D-pad's arms. `armLength` is the distance from the D-pad's middle to the end of an arm. */
interface Arms {
  armLength: number;
  halfWidth: number;
}

const armsOf = (armLength: number): Arms => ({ armLength, halfWidth: armLength * armHalfWidthShare });

/** Returns the path data of a plus around the point 0, 0. The ends of its arms have round corners. */
function crossPath({ armLength, halfWidth }: Arms): string {
  const r = 3; // the radius of the corners
  const [upThenRight, rightThenDown] = [`q0 ${-r} ${r} ${-r}`, `q${r} 0 ${r} ${r}`];
  const [downThenLeft, leftThenUp] = [`q0 ${r} ${-r} ${r}`, `q${-r} 0 ${-r} ${-r}`];
  // How far the straight lines reach from the middle: those across an arm's end, and those along its sides.
  const [lineAcross, lineAlong] = [halfWidth - r, armLength - r];
  // Each of these lines draws one arm: the upper one from its left side on, and then the others clockwise.
  return [
    `M${-halfWidth} ${-lineAlong}${upThenRight}H${lineAcross}${rightThenDown}V${-halfWidth}`,
    `H${lineAlong}${rightThenDown}V${lineAcross}${downThenLeft}H${halfWidth}`,
    `V${lineAlong}${downThenLeft}H${-lineAcross}${leftThenUp}V${halfWidth}`,
    `H${-lineAlong}${leftThenUp}V${-lineAcross}${upThenRight}H${-halfWidth}Z`,
  ].join('');
}

interface Form {
  outline: string;
  relief: Relief;
}

/** Returns the depth of the hollow for the thumb, from 1 in the middle of a D-pad to almost 0 on its arms. */
const thumbHollow = (distance: number, { halfWidth }: Arms): number =>
  Math.exp(-((distance / halfWidth) ** 2));

const dPadForms: Record<Body['dPadForm'], (arms: Arms) => Form> = {
  cross: (arms) => ({
    outline: crossPath(arms),
    relief(x, y) {
      const { armLength, halfWidth } = arms;
      // All four arms are alike, so only the distances along and across the nearest arm matter.
      const alongArm = Math.max(Math.abs(x), Math.abs(y));
      const acrossArm = Math.min(Math.abs(x), Math.abs(y));
      const depthInArm = Math.min(halfWidth - acrossArm, armLength - alongArm);
      const depthInMiddle = halfWidth - alongArm;
      const depth = Math.max(depthInArm, depthInMiddle);
      if (depth < -1.5) return OUTSIDE;
      const distance = Math.hypot(x, y);
      const roundedEdge = 2.6 * smoothRise(-1.5, 3.5, depth);
      return roundedEdge + 0.1 * distance - 0.6 * thumbHollow(distance, arms);
    },
  }),
  /** A round bowl from which the arms stand out. */
  disc: (arms) => ({
    outline: circlePath([0, 0], arms.armLength + 2),
    relief(x, y) {
      const { armLength, halfWidth } = arms;
      const distance = Math.hypot(x, y);
      if (distance > armLength + 4) return OUTSIDE;
      const acrossArm = Math.min(Math.abs(x), Math.abs(y));
      const raisedArm = 1.5 * smoothFall(halfWidth - 1.5, halfWidth + 1.5, acrossArm);
      const bowl = 0.0022 * distance ** 2;
      const roundedEdge = 4 * smoothRise(armLength - 1, armLength + 4, distance);
      return raisedArm + bowl - 0.8 * thumbHollow(distance, arms) - roundedEdge;
    },
  }),
};

type DPadSurface = Pick<Body, 'dPadForm' | 'armLength'> & { finish: Finish };

/** Draws the light and the shadows on a D-pad. */
const shadingOfDPad = memoize(({ dPadForm, armLength, finish }: DPadSurface): Markup => {
  const { relief } = dPadForms[dPadForm](armsOf(armLength));
  const halfSize = armLength + 3; // large enough for both forms
  const box = { x: -halfSize, y: -halfSize, width: 2 * halfSize, height: 2 * halfSize };
  return drawShading(sampleSurface(relief, box, { pixelSize: 1 }), () => finish);
});

/** Draws the D-pad in its hole. */
export function dPad(defs: SvgDefs, { dPad: position, armLength, dPadForm }: Body, edition: Edition): Markup {
  const { shellColour, keyColour } = edition;
  const { outline } = dPadForms[dPadForm](armsOf(armLength));
  const holeRadius = armLength + 5;
  const shadow = path(outline, { fill: withOpacity('#000000', 0.6), transform: 'translate(0 4)' });
  const shading = shadingOfDPad({ dPadForm, armLength, finish: finishOn('satin', keyColour) });
  return group(
    movedTo(position),
    socket(defs, holeRadius, shellColour),
    shadow,
    path(outline, { fill: keyColour }),
    group(defs.clippedTo(outline), shading),
  );
}
