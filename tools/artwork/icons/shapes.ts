import { circlePath } from '../../../ui/widgets/pictures/outline.ts';
import { short } from '../kit/drawing.ts';

/** Path data of simple shapes. */

export const ring = (x: number, y: number, r: number): string => circlePath([x, y], r);

export const box = (x: number, y: number, width: number, height: number, r: number): string =>
  `M${x + r} ${y}h${width - 2 * r}a${r} ${r} 0 0 1 ${r} ${r}v${height - 2 * r}a${r} ${r} 0 0 1 ${-r} ${r}` +
  `h${2 * r - width}a${r} ${r} 0 0 1 ${-r} ${-r}v${2 * r - height}a${r} ${r} 0 0 1 ${r} ${-r}Z`;

export const pill = (x: number, y: number, width: number, height: number): string =>
  box(x, y, width, height, height / 2);

/** Round the middle of an icon. */
export const rays = (count: number, from: number, to: number): string =>
  Array.from({ length: count }, (_, index) => {
    const angle = (2 * Math.PI * index) / count;
    const place = (r: number): string =>
      `${short(12 + r * Math.sin(angle))} ${short(12 - r * Math.cos(angle))}`;
    return `M${place(from)}L${place(to)}`;
  }).join('');

const ways = { up: [0, -1], right: [1, 0], down: [0, 1], left: [-1, 0] } as const;

/** Small arrow heads that point away from a place. */
export const arrowHeads = (
  [x, y]: readonly [number, number],
  distance: number,
  names = Object.keys(ways) as (keyof typeof ways)[],
): string =>
  names
    .map((name) => {
      const [dx, dy] = ways[name];
      const place = (far: number, aside: number): string =>
        `${short(x + dx * far - dy * aside)} ${short(y + dy * far + dx * aside)}`;
      return `M${place(distance + 3.4, 0)}L${place(distance, 3)}L${place(distance, -3)}Z`;
    })
    .join('');
