import { circlePath, type Point } from '../../../ui/widgets/pictures/outline.ts';
import { twoDecimals } from '../kit/drawing.ts';

// The functions in this file return the path data of simple shapes.

export const circleAt = (x: number, y: number, radius: number): string => circlePath([x, y], radius);

/** Returns a rectangle with round corners, whose radius is `r`. `x` and `y` are its upper left corner. */
export function roundRect(x: number, y: number, width: number, height: number, r: number): string {
  const [straightWidth, straightHeight] = [width - 2 * r, height - 2 * r];
  const corner = (dx: number, dy: number): string => `a${r} ${r} 0 0 1 ${dx} ${dy}`;
  // The outline begins at the left end of the upper side, and goes clockwise.
  return [
    `M${x + r} ${y}h${straightWidth}${corner(r, r)}`,
    `v${straightHeight}${corner(-r, r)}`,
    `h${-straightWidth}${corner(-r, -r)}`,
    `v${-straightHeight}${corner(r, -r)}Z`,
  ].join('');
}

/** Returns a bar with round ends. `x` and `y` are its upper left corner. */
export const pill = (x: number, y: number, width: number, height: number): string =>
  roundRect(x, y, width, height, height / 2);

/** Returns lines that lead away from the middle of an icon. Each reaches from the distance `start` to `end`. */
export function rays(count: number, { start, end }: { start: number; end: number }): string {
  const [middleX, middleY] = [12, 12]; // icons are 24 × 24
  const lines = Array.from({ length: count }, (_, index) => {
    const angle = (2 * Math.PI * index) / count;
    const pointAt = (distance: number): string => {
      const x = middleX + distance * Math.sin(angle);
      const y = middleY - distance * Math.cos(angle);
      return `${twoDecimals(x)} ${twoDecimals(y)}`;
    };
    return `M${pointAt(start)}L${pointAt(end)}`;
  });
  return lines.join('');
}

const directions = { up: [0, -1], right: [1, 0], down: [0, 1], left: [-1, 0] } as const;
type Direction = keyof typeof directions;

/** Returns small arrow heads that point away from x, y. Their bases lie at this distance from the point. */
export function arrowHeads(
  [x, y]: Point,
  distance: number,
  pointingTo: Direction[] = ['up', 'right', 'down', 'left'],
): string {
  const [length, halfWidth] = [3.4, 3];
  const heads = pointingTo.map((direction) => {
    const [dx, dy] = directions[direction];
    const pointAt = (forwards: number, sideways: number): string => {
      const pointX = x + dx * forwards - dy * sideways;
      const pointY = y + dy * forwards + dx * sideways;
      return `${twoDecimals(pointX)} ${twoDecimals(pointY)}`;
    };
    const tip = pointAt(distance + length, 0);
    return `M${tip}L${pointAt(distance, halfWidth)}L${pointAt(distance, -halfWidth)}Z`;
  });
  return heads.join('');
}
