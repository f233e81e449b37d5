import { pathThrough, points, type Point } from '../../../ui/widgets/pictures/outline.ts';

/** The right half of a controller's outline, around the point 0, 0. */
const rightHalf = points('3.6 -5.9, 6.9 -5, 8.6 -1, 9.9 4.4, 8.6 6.7, 6.3 5.6, 3.9 2.7');
const outline = [...rightHalf, ...rightHalf.map(([x, y]): Point => [-x, y]).reverse()];

/** The path of a small controller from the front, centred at a point. */
export const gamepad = (x: number, y: number, size = 1): string =>
  pathThrough(outline.map(([px, py]): Point => [x + px * size, y + py * size]));
