import { clamp } from '#ui/core/utils/numbers.ts';
import { smoothStep } from '../kit/forms.ts';
import { chance, dimmed, light, sum, type Scene } from '../kit/painting.ts';
import { glow } from './sky.ts';

const red = light('#ff2b3c');

/** To the sign: two lines that meet below. */
function distanceToSign(x: number, y: number): number {
  const [across, up] = [Math.abs(x - 160), 116 - y];
  const [width, height] = [42, 74];
  const share = clamp((across * width + up * height) / (width ** 2 + height ** 2), 0, 1);
  return Math.hypot(across - share * width, up - share * height);
}

/** The six-sided plate at a point: how far its edge is, and how bright it is. */
function plateAt(x: number, y: number): { edge: number; shade: number } {
  const [width, height] = [15, 13];
  const row = Math.floor(y / height);
  const plates = [row, row + 1].flatMap((at) =>
    [-1, 0, 1].map((aside) => {
      const column = Math.round(x / width) + aside + (at % 2) / 2;
      return { distance: Math.hypot(x - column * width, y - at * height), shade: chance(column, at) };
    }),
  );
  const [nearest, next] = plates.sort((one, other) => one.distance - other.distance);
  return { edge: next!.distance - nearest!.distance, shade: (1 + nearest!.shade) / 2 };
}

/** The sign of the program as a tube of light before dark metal. */
export const emblem: Scene = (x, y) => {
  const distance = distanceToSign(x, y);
  const { edge, shade } = plateAt(x, y);
  const lamp = glow(Math.max(distance - 4, 0), 24);
  return sum(
    dimmed(light('#1a1b24'), (0.45 + 0.5 * shade) * smoothStep(0.4, 2.2, edge) * (1.2 - y / 260)),
    dimmed(red, lamp * (0.2 + 0.3 * shade) * smoothStep(0.2, 2.4, edge)),
    dimmed(red, lamp * 0.5 * glow(edge - 2, 0.7)),
    dimmed(red, smoothStep(6, 4.4, distance) + 0.55 * glow(Math.max(distance - 5, 0), 5)),
    dimmed(light('#ffd1cc'), smoothStep(3.4, 0.8, distance)),
  );
};
