import { circlePath } from '../../../ui/widgets/pictures/outline.ts';
import { twoDecimals } from '../kit/drawing.ts';

// The functions in this file return the path data of simple shapes.

export const ring = (x: number, y: number, r: number): string => circlePath([x, y], r);

/** A rectangle with round corners. */
export const box = (x: number, y: number, width: number, height: number, r: number): string =>
  `M${x + r} ${y}h${width - 2 * r}a${r} ${r} 0 0 1 ${r} ${r}v${height - 2 * r}a${r} ${r} 0 0 1 ${-r} ${r}` +
  `h${2 * r - width}a${r} ${r} 0 0 1 ${-r} ${-r}v${2 * r - height}a${r} ${r} 0 0 1 ${r} ${-r}Z`;

/** A rectangle whose short sides are half circles. */
export const pill = (x: number, y: number, width: number, height: number): string =>
  box(x, y, width, height, height / 2);

/** Lines that point away from the middle of an icon, between two distances from it. */
export const rays = (count: number, from: number, to: number): string =>
  Array.from({ length: count }, (_, index) => {
    const angle = (2 * Math.PI * index) / count;
    const pointAt = (r: number): string =>
      `${twoDecimals(12 + r * Math.sin(angle))} ${twoDecimals(12 - r * Math.cos(angle))}`;
    return `M${pointAt(from)}L${pointAt(to)}`;
  }).join('');

const directions = { up: [0, -1], right: [1, 0], down: [0, 1], left: [-1, 0] } as const;

/** Small arrow heads around a point, which point away from it. */
export const arrowHeads = (
  [x, y]: readonly [number, number],
  distance: number,
  names = Object.keys(directions) as (keyof typeof directions)[],
): string =>
  names
    .map((name) => {
      const [dx, dy] = directions[name];
      const pointAt = (forwards: number, sideways: number): string =>
        `${twoDecimals(x + dx * forwards - dy * sideways)} ${twoDecimals(y + dy * forwards + dx * sideways)}`;
      return `M${pointAt(distance + 3.4, 0)}L${pointAt(distance, 3)}L${pointAt(distance, -3)}Z`;
    })
    .join('');
