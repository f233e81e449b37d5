import type { KeyShape, KeyShapes } from './key-shapes.ts';
import { mirrored, pathThrough, pillPath, parsePoints, symmetric, type Box, type Point } from './outline.ts';

/** The place of the mouse in its drawing, which shows it from above. The middle of the mouse is at x = 500. */
export const mouseBox: Box = { x: 380, y: -4, width: 226, height: 354 };

export const mouseOutline = symmetric(
  parsePoints('500 0.5, 548 6, 586 36, 599 92, 601 150, 601.5 236, 584 296, 548 334, 500 345.5'),
);
/** The right button of the mouse. The left one is its mirror image. */
export const rightMouseButton = parsePoints(
  '503 2!, 548 8, 584 38, 597 92, 599 142!, 503 142!, 503 139!, 515 133, 520 121!, 520 35!, 515 23, 503 17!',
);
/** The two buttons on the left side of the mouse, the upper one first. */
export const sideButtons = [96.5, 160.5].map((y) =>
  parsePoints(`402 ${y}!, 390 ${y + 2}, 385 ${y + 12}, 385 ${y + 43}, 390 ${y + 53}, 402 ${y + 55}!`),
);
export const wheel: { middle: Point; width: number; height: number } = {
  middle: [500, 78],
  width: 24,
  height: 64,
};
/** The opening around the wheel. Its ends are visible beyond the wheel, and stand for turning the wheel up and down. */
export const wheelOpening = { middle: wheel.middle, width: 34, height: 118 };
/** The distance from the middle of the wheel to the arrows above and below the wheel. */
const ARROW_DISTANCE = 46;

/** A part of the mouse that can be highlighted. `signMiddle` is where the part's sign is drawn, if it has one. */
const part = (path: string, signMiddle = wheel.middle): KeyShape => ({
  middle: signMiddle,
  // Required by the type, but never used: no lines lead to the parts of a mouse.
  anchor: signMiddle,
  path,
});

/** How `y` changes in each direction: it goes down. */
const [UP, DOWN] = [-1, 1] as const;

/** The part of the drawing that stands for a turn of the wheel: one end of the wheel's opening, with an arrow in it. */
function wheelTurnKey(direction: typeof UP | typeof DOWN): KeyShape {
  const [x, middleY] = wheel.middle;
  /** The `y` of a point at this distance above or below the middle of the wheel. */
  const yAt = (distance: number): number => middleY + direction * distance;
  const radius = wheelOpening.width / 2;
  const [left, right] = [x - radius, x + radius];

  // The shape begins just beyond the wheel, and ends with a half circle.
  const innerEdge = yAt(wheel.height / 2 + 3);
  const arcStart = yAt(wheelOpening.height / 2 - radius);
  // From left to right, the half circle at the upper end runs clockwise, and the one at the lower end doesn't.
  const clockwiseFlag = direction === UP ? 1 : 0;
  const halfCircle = `A${radius} ${radius} 0 0 ${clockwiseFlag} ${right} ${arcStart}`;
  const outline = `M${left} ${innerEdge}V${arcStart}${halfCircle}V${innerEdge}Z`;

  // The arrow points away from the wheel.
  const [tipY, endsY] = [3 * direction, -2.5 * direction];
  const arrow = `M-5.5 ${endsY}L0 ${tipY}L5.5 ${endsY}`;
  return { ...part(outline, [x, yAt(ARROW_DISTANCE)]), sign: { path: arrow, scale: 1, thickness: 2.4 } };
}

export const mouseParts: KeyShapes = {
  MS_LEFT_CLICK: part(pathThrough(mirrored(rightMouseButton))),
  MS_MID_CLICK: part(pillPath(wheel.middle, wheel.width, wheel.height)),
  MS_RIGHT_CLICK: part(pathThrough(rightMouseButton)),
  MS_BUTTON4: part(pathThrough(sideButtons[0]!)),
  MS_BUTTON5: part(pathThrough(sideButtons[1]!)),
  MS_WHEEL_UP: wheelTurnKey(UP),
  MS_WHEEL_DOWN: wheelTurnKey(DOWN),
};
