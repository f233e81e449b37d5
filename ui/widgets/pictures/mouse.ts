import type { KeyShapes } from './key-shapes.ts';
import { mirrored, pathThrough, pillPath, points, symmetric, type Box, type Point } from './outline.ts';

/** The box of the drawing, which shows a mouse from above. As in those of controllers, the middle is at x = 500. */
export const mouseBox: Box = { x: 380, y: -4, width: 226, height: 354 };

export const mouseBody = symmetric(
  points('500 0.5, 548 6, 586 36, 599 92, 601 150, 601.5 236, 584 296, 548 334, 500 345.5'),
);
/** The right button, with a gap for the wheel. The left one mirrors it. */
export const mouseButton = points(
  '503 2!, 548 8, 584 38, 597 92, 599 142!, 503 142!, 503 139!, 515 133, 520 121!, 520 35!, 515 23, 503 17!',
);
/** The buttons on the left side of the mouse: the upper one, then the lower one. */
export const sideButtons = [96.5, 160.5].map((y) =>
  points(`402 ${y}!, 390 ${y + 2}, 385 ${y + 12}, 385 ${y + 43}, 390 ${y + 53}, 402 ${y + 55}!`),
);
export const wheel: { at: Point; width: number; height: number } = { at: [500, 78], width: 24, height: 64 };
/** The opening for the wheel. Its two ends stand for turning the wheel up and down. */
export const wheelSlot = { at: wheel.at, width: 34, height: 118 };

const part = (path: string, at = wheel.at): KeyShapes[string] => ({ at, anchor: at, path });

const [x, y] = wheel.at;
const radius = wheelSlot.width / 2;
const [UP, DOWN] = [-1, 1] as const;
/** An end of the wheel's opening, with an arrow in it. */
const wheelTurn = (direction: typeof UP | typeof DOWN): KeyShapes[string] => {
  const innerY = y + direction * 35;
  const arcY = y + direction * (wheelSlot.height / 2 - radius);
  const arc = `A${radius} ${radius} 0 0 ${direction === UP ? 1 : 0} ${x + radius} ${arcY}`;
  const arrow = `M-5.5 ${-2.5 * direction}L0 ${3 * direction}L5.5 ${-2.5 * direction}`;
  return {
    ...part(`M${x - radius} ${innerY}V${arcY}${arc}V${innerY}Z`, [x, y + direction * 46]),
    sign: { path: arrow, scale: 1, width: 2.4 },
  };
};

/** Everything that can be pressed or turned, by the names in profiles. */
export const mouseParts: KeyShapes = {
  MS_LEFT_CLICK: part(pathThrough(mirrored(mouseButton))),
  MS_MID_CLICK: part(pillPath(wheel.at, wheel.width, wheel.height)),
  MS_RIGHT_CLICK: part(pathThrough(mouseButton)),
  MS_BUTTON4: part(pathThrough(sideButtons[0]!)),
  MS_BUTTON5: part(pathThrough(sideButtons[1]!)),
  MS_WHEEL_UP: wheelTurn(UP),
  MS_WHEEL_DOWN: wheelTurn(DOWN),
};
