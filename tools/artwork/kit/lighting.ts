import { clamp } from '#ui/core/utils/numbers.ts';
import type { Box } from '../../../ui/widgets/pictures/outline.ts';
import { element, type Markup } from './drawing.ts';
import { smoothStep, type Relief } from './relief.ts';
import { png } from './png.ts';

/** How a surface reflects the light. */
export interface Finish {
  /** The strength of shadows on the surface. */
  shade: number;
  /** The strength of the lamps' reflections. */
  shine: number;
  /** How soft the edges of the reflections are. On polished surfaces they are sharp. */
  blur: number;
}

/** 1 between two bounds and 0 outside, with soft edges. */
const insideRange = (from: number, to: number, blur: number, value: number): number =>
  smoothStep(from - blur, from + blur, value) * smoothStep(to + blur, to - blur, value);

/**
 * The light on a surface with the slopes x and y: how much white it adds, and how much of the surface's own colour
 * remains in the shadow.
 */
function lightAt(
  x: number,
  y: number,
  { shade, shine, blur }: Finish,
): [addedWhite: number, remainingColour: number] {
  // The direction in which the surface faces, and the one from which it reflects light to the viewer.
  const facingViewer = 1 / Math.hypot(x, y, 1);
  const [facingX, facingY] = [x * facingViewer, -y * facingViewer];
  const [mirrorX, mirrorY] = [2 * facingViewer * facingX, 2 * facingViewer * facingY];
  // The reflections of a wide lamp above, a narrow one at the side, and the bright room.
  const lampAbove = insideRange(0.3, 0.9, blur, mirrorY) * insideRange(-0.8, 0.85, 1.5 * blur, mirrorX);
  const lampAtSide = insideRange(0.6, 1, blur, mirrorX) * insideRange(-0.6, 0.5, 0.25, mirrorY);
  const room = (1 - facingViewer) ** 3 * (Math.max(0, mirrorY + 0.2) + Math.max(0, mirrorX));
  const shading = (0.88 * facingViewer + 0.47 * facingY - 0.88) * shade;
  return [
    shine * (0.8 * lampAbove + 0.35 * lampAtSide) + 0.6 * room + Math.max(0, 0.5 * shading),
    1 + Math.min(0, shading),
  ];
}

/** How many samples each pixel has horizontally and vertically. */
const samples = 2;

/**
 * The heights of a surface in a box, sampled for a picture of its light. `grain` is the size of the picture's pixels.
 */
interface Surface extends Box {
  grain: number;
  columns: number;
  rows: number;
  /** All samples row by row, with one more on each side of the box. */
  heights: Float32Array;
}

/** Calculates the heights of a surface in a box. */
export function sampleSurface(relief: Relief, box: Box, grain: number): Surface {
  const [columns, rows] = [Math.ceil(box.width / grain), Math.ceil(box.height / grain)];
  const step = grain / samples;
  const samplesPerRow = columns * samples + 2;
  const heights = Float32Array.from({ length: samplesPerRow * (rows * samples + 2) }, (_, index) =>
    relief(
      box.x + ((index % samplesPerRow) - 0.5) * step,
      box.y + (Math.floor(index / samplesPerRow) - 0.5) * step,
    ),
  );
  return { ...box, width: columns * grain, height: rows * grain, grain, columns, rows, heights };
}

/** Rounds to steps that nobody sees, so that the file becomes smaller. */
const rounded = (value: number, step: number): number => Math.min(step * Math.round(value / step), 255);

/**
 * Draws light and shadow on a surface, to be laid over its colours. They change slowly from place to place, so a small
 * bitmap is enough. Browsers paint it in half the time that blurred shapes would take.
 */
export function drawLight(
  { heights, grain, columns, rows, ...box }: Surface,
  finishAt: (x: number, y: number) => Finish,
  /** The share of the light that this picture contributes at x. The rest comes from another one that overlaps it. */
  shareAt: (x: number) => number = () => 1,
): Markup {
  const samplesPerRow = columns * samples + 2;
  const slopeDistance = (2 * grain) / samples;
  const pixels = new Uint8Array(2 * columns * rows);
  for (let index = 0; index < columns * rows; index++) {
    const [column, row] = [index % columns, Math.floor(index / columns)];
    const x = box.x + (column + 0.5) * grain;
    const finish = finishAt(x, box.y + (row + 0.5) * grain);
    let [addedWhite, remainingColour] = [0, 0];
    for (let sample = 0; sample < samples ** 2; sample++) {
      const [dx, dy] = [1 + (sample % samples), 1 + Math.floor(sample / samples)];
      const centre = (row * samples + dy) * samplesPerRow + column * samples + dx;
      const light = lightAt(
        (heights[centre - 1]! - heights[centre + 1]!) / slopeDistance,
        (heights[centre - samplesPerRow]! - heights[centre + samplesPerRow]!) / slopeDistance,
        finish,
      );
      addedWhite += light[0] / samples ** 2;
      remainingColour += light[1] / samples ** 2;
    }
    const opacity = clamp(Math.max(1 - remainingColour, addedWhite), 0, 1);
    // Outside the surface the value is NaN, which becomes 0.
    const alpha = rounded(255 * (1 - (1 - opacity) ** shareAt(x)), 2) || 0;
    pixels[2 * index] =
      alpha &&
      rounded((255 * Math.min(addedWhite, opacity)) / opacity, 2 ** Math.floor(Math.log2(510 / alpha)));
    pixels[2 * index + 1] = alpha;
  }
  const picture = png(columns, rows, pixels, 2).toString('base64');
  return element('image', { ...box, href: `data:image/png;base64,${picture}` });
}
