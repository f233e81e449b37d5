import { clamp } from '#ui/core/utils/numbers.ts';
import { smoothStep } from '../kit/relief.ts';
import { randomAt, dimmed, light, addLights, type Scene } from '../kit/painting.ts';
import { glow } from './sky.ts';

const red = light('#ff2b3c');

/** The distance to the program's sign: two lines that meet at the bottom. */
function distanceToSign(x: number, y: number): number {
  const [across, up] = [Math.abs(x - 160), 116 - y];
  const [width, height] = [42, 74];
  const share = clamp((across * width + up * height) / (width ** 2 + height ** 2), 0, 1);
  return Math.hypot(across - share * width, up - share * height);
}

/** The hexagonal plate at a point: the distance to its edge, and its brightness. */
function plateAt(x: number, y: number): { edge: number; shade: number } {
  const [width, height] = [15, 13];
  const row = Math.floor(y / height);
  const plates = [row, row + 1].flatMap((plateRow) =>
    [-1, 0, 1].map((columnOffset) => {
      const column = Math.round(x / width) + columnOffset + (plateRow % 2) / 2;
      return {
        distance: Math.hypot(x - column * width, y - plateRow * height),
        shade: randomAt(column, plateRow),
      };
    }),
  );
  const [nearest, next] = plates.sort((first, second) => first.distance - second.distance);
  return { edge: next!.distance - nearest!.distance, shade: (1 + nearest!.shade) / 2 };
}

/** The program's sign as a tube of light in front of dark metal. */
export const emblem: Scene = (x, y) => {
  const distance = distanceToSign(x, y);
  const { edge, shade: brightness } = plateAt(x, y);
  const lamp = glow(Math.max(distance - 4, 0), 24);
  return addLights(
    dimmed(light('#1a1b24'), (0.45 + 0.5 * brightness) * smoothStep(0.4, 2.2, edge) * (1.2 - y / 260)),
    dimmed(red, lamp * (0.2 + 0.3 * brightness) * smoothStep(0.2, 2.4, edge)),
    dimmed(red, lamp * 0.5 * glow(edge - 2, 0.7)),
    dimmed(red, smoothStep(6, 4.4, distance) + 0.55 * glow(Math.max(distance - 5, 0), 5)),
    dimmed(light('#ffd1cc'), smoothStep(3.4, 0.8, distance)),
  );
};
