import { clamp } from '#ui/core/utils/numbers.ts';
import type { Box } from '../../../ui/widgets/pictures/outline.ts';
import { element, type Markup } from './drawing.ts';
import { smoothFall, smoothRise, type Relief } from './relief.ts';
import { encodePng } from './png.ts';

export interface Finish {
  shadowStrength: number;
  /** The strength of the lamps' reflections. */
  shineStrength: number;
  /** How soft the edges of these reflections are. */
  shineBlur: number;
}

/** Returns 1 between two bounds, and 0 outside. The change at each bound is smooth, and `blur` wide on both sides. */
const softRange = (value: number, [from, to]: readonly [number, number], blur: number): number =>
  smoothRise(from - blur, from + blur, value) * smoothFall(to - blur, to + blur, value);

interface SurfaceLight {
  /** How much white the light adds to the surface's colour. 1 or more makes the surface white. */
  addedWhite: number;
  /** How much of the surface's colour remains in the shadow: 0 is black. */
  remainingColour: number;
}

/**
 * Returns how strongly a surface reflects the lamps. `right` and `up` are the direction that a mirror at this place
 * would show to the viewer, from -1 to 1.
 */
function lampReflections(right: number, up: number, blur: number): number {
  const wideLamp = softRange(up, [0.3, 0.9], blur) * softRange(right, [-0.8, 0.85], 1.5 * blur);
  const narrowLamp = softRange(right, [0.6, 1], blur) * softRange(up, [-0.6, 0.5], 0.25);
  return 0.8 * wideLamp + 0.35 * narrowLamp;
}

/** A vector of length 1. */
interface Direction {
  right: number;
  up: number;
  /** Towards the viewer. */
  forwards: number;
}

/** The light comes from above, and from the viewer's side. */
const toLight: Direction = { right: 0, up: 0.47, forwards: 0.88 };

/** Returns where a surface faces that falls this steeply to the right and downwards: 0 is level, and 1 is 45°. */
function facingDirection(slopeRight: number, slopeDown: number): Direction {
  const forwards = 1 / Math.hypot(slopeRight, slopeDown, 1);
  return { right: slopeRight * forwards, up: -slopeDown * forwards, forwards };
}

/** Returns the light on a surface that faces in this direction. */
function lightOnSurface({ right, up, forwards }: Direction, finish: Finish): SurfaceLight {
  // The direction that a mirror at this place would show to the viewer.
  const [mirrorRight, mirrorUp] = [2 * forwards * right, 2 * forwards * up];
  const lamps = finish.shineStrength * lampReflections(mirrorRight, mirrorUp, finish.shineBlur);
  // The room is bright above and on the right. Only steep places reflect it.
  const roomBrightness = Math.max(0, mirrorUp + 0.2) + Math.max(0, mirrorRight);
  const room = (1 - forwards) ** 3 * roomBrightness;
  // How much more light falls on this place than on a level surface, or less if negative.
  const additionalLight = toLight.forwards * forwards + toLight.up * up - toLight.forwards;
  const shading = additionalLight * finish.shadowStrength;
  return {
    addedWhite: lamps + 0.6 * room + Math.max(0, 0.5 * shading),
    remainingColour: 1 + Math.min(0, shading),
  };
}

/**
 * The light is calculated at several points of each pixel, its samples. They form a square with this many on each side.
 */
const SAMPLES_PER_SIDE = 2;
/** How many samples lie beyond each edge of the picture. The slope at the edge depends on them. */
const BORDER = 1;

/** The heights of a surface in a box. Its light is drawn as a picture that fills the box. */
interface Surface extends Box {
  /** The width and height of the picture's pixels, in units of the drawing. */
  pixelSize: number;
  columns: number;
  rows: number;
  /** The height at each sample, row by row, including the border. */
  heights: Float32Array;
  rowLength: number;
}

/** Calculates the heights of a surface at the samples of a box, which grows to a whole number of pixels. */
export function sampleSurface(relief: Relief, box: Box, { pixelSize }: { pixelSize: number }): Surface {
  const [columns, rows] = [Math.ceil(box.width / pixelSize), Math.ceil(box.height / pixelSize)];
  const rowLength = columns * SAMPLES_PER_SIDE + 2 * BORDER;
  const rowCount = rows * SAMPLES_PER_SIDE + 2 * BORDER;
  const sampleDistance = pixelSize / SAMPLES_PER_SIDE;
  const heights = Float32Array.from({ length: rowLength * rowCount }, (_, index) => {
    const [column, row] = [(index % rowLength) - BORDER, Math.floor(index / rowLength) - BORDER];
    return relief(box.x + (column + 0.5) * sampleDistance, box.y + (row + 0.5) * sampleDistance);
  });
  const [width, height] = [columns * pixelSize, rows * pixelSize];
  return { ...box, width, height, pixelSize, columns, rows, heights, rowLength };
}

/** Returns the light on a surface at one of its samples. `sample` is the index of the sample's height in `heights`. */
function lightAtSample(
  { heights, rowLength, pixelSize }: Surface,
  sample: number,
  finish: Finish,
): SurfaceLight {
  // The slope at a sample follows from the heights of the samples beside, above and below it.
  const [left, right] = [heights[sample - 1]!, heights[sample + 1]!];
  const [above, below] = [heights[sample - rowLength]!, heights[sample + rowLength]!];
  const sampleDistance = pixelSize / SAMPLES_PER_SIDE;
  const slopeRight = (left - right) / (2 * sampleDistance);
  const slopeDown = (above - below) / (2 * sampleDistance);
  return lightOnSurface(facingDirection(slopeRight, slopeDown), finish);
}

/** Returns the average light of a pixel's samples, or undefined if the surface ends in or beside the pixel. */
function lightOfPixel(
  surface: Surface,
  column: number,
  row: number,
  finish: Finish,
): SurfaceLight | undefined {
  const [firstColumn, firstRow] = [BORDER + column * SAMPLES_PER_SIDE, BORDER + row * SAMPLES_PER_SIDE];
  const average = { addedWhite: 0, remainingColour: 0 };
  for (let sampleRow = firstRow; sampleRow < firstRow + SAMPLES_PER_SIDE; sampleRow++)
    for (let sampleColumn = firstColumn; sampleColumn < firstColumn + SAMPLES_PER_SIDE; sampleColumn++) {
      const index = sampleRow * surface.rowLength + sampleColumn;
      const { addedWhite, remainingColour } = lightAtSample(surface, index, finish);
      average.addedWhite += addedWhite / SAMPLES_PER_SIDE ** 2;
      average.remainingColour += remainingColour / SAMPLES_PER_SIDE ** 2;
    }
  // The height `OUTSIDE` is NaN, and so is all that is calculated from it.
  const isOutside = Number.isNaN(average.addedWhite);
  return isOutside ? undefined : average;
}

/** Rounds a byte to a multiple of `step`, or to 255. Fewer different values make the file smaller. */
const roundTo = (step: number, byte: number): number => Math.min(step * Math.round(byte / step), 255);

/**
 * Returns a transparent grey pixel that changes the colour below it as the light does. Where two pixels lie over each
 * other, both have a share of the effect.
 */
function toPixel(
  { addedWhite, remainingColour }: SurfaceLight,
  share: number,
): [grey: number, alpha: number] {
  // The pixel hides as much of the colour as the shadow takes away, or more if the white needs it.
  const opacity = clamp(Math.max(1 - remainingColour, addedWhite), 0, 1);
  // The share is an exponent, since two pixels over each other multiply what they let through.
  const opacityOfShare = 1 - (1 - opacity) ** share;
  const alpha = roundTo(2, 255 * opacityOfShare);
  if (alpha === 0) return [0, 0];
  const grey = (255 * Math.min(addedWhite, opacity)) / opacity;
  // The more transparent a pixel is, the less its exact grey can be seen: the step doubles whenever `alpha` halves.
  const greyStep = 2 ** Math.floor(Math.log2(510 / alpha));
  return [roundTo(greyStep, grey), alpha];
}

/**
 * Draws the light and the shadows on a surface as a bitmap, to be laid over its colour. Browsers paint it in half the
 * time that blurred shapes would take. `shareAt` weakens the shading where it overlaps another one: there, the shares
 * of both must add up to 1.
 */
export function drawShading(
  surface: Surface,
  finishAt: (x: number, y: number) => Finish,
  shareAt: (x: number) => number = () => 1,
): Markup {
  const { x: left, y: top, width, height, pixelSize, columns, rows } = surface;
  const bytesPerPixel = 2; // grey and opacity
  const pixels = new Uint8Array(bytesPerPixel * columns * rows); // all transparent at first
  for (let index = 0; index < columns * rows; index++) {
    const [column, row] = [index % columns, Math.floor(index / columns)];
    const [x, y] = [left + (column + 0.5) * pixelSize, top + (row + 0.5) * pixelSize];
    const light = lightOfPixel(surface, column, row, finishAt(x, y));
    if (light) pixels.set(toPixel(light, shareAt(x)), bytesPerPixel * index);
  }
  const bitmap = encodePng({ columns, rows, pixels, bytesPerPixel }).toString('base64');
  return element('image', { x: left, y: top, width, height, href: `data:image/png;base64,${bitmap}` });
}
