import { clamp } from '#ui/core/utils/numbers.ts';
import { smoothFall, smoothRise } from '../kit/relief.ts';
import { randomAt, withStrength, lightOf, addLights, type Scene } from '../kit/painting.ts';
import { glow } from './sky.ts';

const red = lightOf('#ff2b3c');

/** Returns the distance from a point to the program's sign, which is a V. */
function distanceToSign(x: number, y: number): number {
  // The sign is symmetric, so only its right line is looked at. All lengths count from its lower tip.
  const [tipX, tipY] = [160, 116];
  const [toRight, up] = [Math.abs(x - tipX), tipY - y];
  const [endToRight, endUp] = [42, 74];
  const lengthSquared = endToRight ** 2 + endUp ** 2;
  // The nearest point of the line, from 0 for the tip to 1 for the upper end.
  const nearest = clamp((toRight * endToRight + up * endUp) / lengthSquared, 0, 1);
  return Math.hypot(toRight - nearest * endToRight, up - nearest * endUp);
}

interface PlatePoint {
  /** Grows from 0 at the edge of the plate towards its middle. */
  fromEdge: number;
  /** The brightness of the whole plate, from 0.5 to 1. */
  brightness: number;
}

function plateAt(x: number, y: number): PlatePoint {
  // Each point belongs to the plate whose middle is nearest. Every second row is moved by half a plate, which makes the
  // plates hexagons.
  const [plateWidth, rowHeight] = [15, 13];
  const rowAbove = Math.floor(y / rowHeight);
  const nearPlates = [rowAbove, rowAbove + 1].flatMap((row) =>
    [-1, 0, 1].map((offset) => {
      const column = Math.round(x / plateWidth) + offset + (row % 2) / 2;
      const distance = Math.hypot(x - column * plateWidth, y - row * rowHeight);
      return { distance, random: randomAt(column, row) };
    }),
  );
  const [nearest, second] = nearPlates.sort((a, b) => a.distance - b.distance);
  // 0 between two plates, where both are equally near.
  const fromEdge = second!.distance - nearest!.distance;
  return { fromEdge, brightness: (1 + nearest!.random) / 2 };
}

/** The program's sign as a tube of red light in front of dark metal plates. */
export const emblem: Scene = (x, y) => {
  const fromSign = distanceToSign(x, y);
  const { fromEdge, brightness } = plateAt(x, y);
  const lightFromSign = glow(Math.max(fromSign - 4, 0), 24);

  // The metal has dark gaps between the plates, and is darker at the bottom of the picture.
  const metal = (0.45 + 0.5 * brightness) * smoothRise(0.4, 2.2, fromEdge) * (1.2 - y / 260);
  const redOnMetal = lightFromSign * (0.2 + 0.3 * brightness) * smoothRise(0.2, 2.4, fromEdge);
  const redOnEdge = lightFromSign * 0.5 * glow(fromEdge - 2, 0.7);
  const tube = smoothFall(4.4, 6, fromSign) + 0.55 * glow(Math.max(fromSign - 5, 0), 5);
  const coreOfTube = smoothFall(0.8, 3.4, fromSign);
  return addLights(
    lightOf('#1a1b24', metal),
    withStrength(red, redOnMetal),
    withStrength(red, redOnEdge),
    withStrength(red, tube),
    lightOf('#ffd1cc', coreOfTube),
  );
};
