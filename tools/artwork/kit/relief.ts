import { clamp } from '#ui/core/utils/numbers.ts';
import type { Box } from '../../../ui/widgets/pictures/outline.ts';
import { el, type Markup } from './drawing.ts';
import { smoothStep, type Relief } from './forms.ts';
import { png } from './png.ts';

/** How a surface answers the light. */
export interface Finish {
  /** Strength of the shadows, and of the lamps' reflections. */
  shade: number;
  shine: number;
  /** Width of the reflections' borders: small on polished surfaces. */
  blur: number;
}

const between = (from: number, to: number, blur: number, value: number): number =>
  smoothStep(from - blur, from + blur, value) * smoothStep(to + blur, to - blur, value);

/** What the light adds where a surface leans by x and y, and what it leaves of the colour. */
function lightAt(x: number, y: number, { shade, shine, blur }: Finish): [added: number, left: number] {
  const z = 1 / Math.hypot(x, y, 1);
  const [right, up] = [x * z, -y * z];
  const [mirrorX, mirrorY] = [2 * z * right, 2 * z * up];
  // A wide lamp above, a narrow one at the side, and the bright room around.
  const above = between(0.3, 0.9, blur, mirrorY) * between(-0.8, 0.85, 1.5 * blur, mirrorX);
  const aside = between(0.6, 1, blur, mirrorX) * between(-0.6, 0.5, 0.25, mirrorY);
  const room = (1 - z) ** 3 * (Math.max(0, mirrorY + 0.2) + Math.max(0, mirrorX));
  const turned = (0.88 * z + 0.47 * up - 0.88) * shade;
  return [
    shine * (0.8 * above + 0.35 * aside) + 0.6 * room + Math.max(0, 0.5 * turned),
    1 + Math.min(0, turned),
  ];
}

/** Samples along a side of each point. */
const samples = 2;

/** Heights close together over a box of the plane, for a picture of light whose points are as large as the grain. */
interface Surface extends Box {
  grain: number;
  columns: number;
  rows: number;
  /** Row by row, from one sample before the box to one behind it. */
  heights: Float32Array;
}

export function surfaceOf(relief: Relief, box: Box, grain: number): Surface {
  const [columns, rows] = [Math.ceil(box.width / grain), Math.ceil(box.height / grain)];
  const step = grain / samples;
  const across = columns * samples + 2;
  const heights = Float32Array.from({ length: across * (rows * samples + 2) }, (_, index) =>
    relief(box.x + ((index % across) - 0.5) * step, box.y + (Math.floor(index / across) - 0.5) * step),
  );
  return { ...box, width: columns * grain, height: rows * grain, grain, columns, rows, heights };
}

/** To steps that nobody sees, which packs better. */
const rounded = (value: number, step: number): number => Math.min(step * Math.round(value / step), 255);

/**
 * Light and shadow on a surface, to lay over its colours. They change slowly from place to place, so a small picture
 * holds them; it is painted in half the time that blurred shapes take.
 */
export function lightOn(
  { heights, grain, columns, rows, ...box }: Surface,
  finishAt: (x: number, y: number) => Finish,
  /** How much of the light this picture brings, where it meets another one. */
  shareAt: (x: number) => number = () => 1,
): Markup {
  const across = columns * samples + 2;
  const twice = (2 * grain) / samples;
  const points = new Uint8Array(2 * columns * rows);
  for (let index = 0; index < columns * rows; index++) {
    const [column, row] = [index % columns, Math.floor(index / columns)];
    const x = box.x + (column + 0.5) * grain;
    const finish = finishAt(x, box.y + (row + 0.5) * grain);
    let [added, left] = [0, 0];
    for (let sample = 0; sample < samples ** 2; sample++) {
      const [dx, dy] = [1 + (sample % samples), 1 + Math.floor(sample / samples)];
      const at = (row * samples + dy) * across + column * samples + dx;
      const light = lightAt(
        (heights[at - 1]! - heights[at + 1]!) / twice,
        (heights[at - across]! - heights[at + across]!) / twice,
        finish,
      );
      added += light[0] / samples ** 2;
      left += light[1] / samples ** 2;
    }
    const cover = clamp(Math.max(1 - left, added), 0, 1);
    // NaN, where there is no surface, becomes 0.
    const alpha = rounded(255 * (1 - (1 - cover) ** shareAt(x)), 2) || 0;
    points[2 * index] =
      alpha && rounded((255 * Math.min(added, cover)) / cover, 2 ** Math.floor(Math.log2(510 / alpha)));
    points[2 * index + 1] = alpha;
  }
  const picture = png(columns, rows, points, 2).toString('base64');
  return el('image', { ...box, href: `data:image/png;base64,${picture}` });
}
