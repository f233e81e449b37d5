import { pathThrough, points, type Point } from '../../../ui/widgets/pictures/outline.ts';

/** The right half of a controller's outline round the point 0, 0. */
const half = points('3.6 -5.9, 6.9 -5, 8.6 -1, 9.9 4.4, 8.6 6.7, 6.3 5.6, 3.9 2.7');
const outline = [...half, ...half.map(([x, y]): Point => [-x, y]).reverse()];

/** A small controller from the front. */
export const gamepad = (x: number, y: number, size = 1): string =>
  pathThrough(outline.map(([px, py]): Point => [x + px * size, y + py * size]));
