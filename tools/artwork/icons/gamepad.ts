import { pathThrough, parsePoints, type Point } from '../../../ui/widgets/pictures/outline.ts';

const rightHalf = parsePoints('3.6 -5.9, 6.9 -5, 8.6 -1, 9.9 4.4, 8.6 6.7, 6.3 5.6, 3.9 2.7');
const leftHalf = rightHalf.map(([x, y]): Point => [-x, y]).reverse();
const outline = [...rightHalf, ...leftHalf];

/** Returns the path data of a small controller from the front, centred at x, y. At a scale of 1, it's about 20 wide. */
export const gamepad = (x: number, y: number, scale = 1): string =>
  pathThrough(outline.map(([dx, dy]): Point => [x + dx * scale, y + dy * scale]));
