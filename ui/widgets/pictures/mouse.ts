import type { KeyShapes } from './key-shapes.ts';
import { mirrored, pathThrough, pillPath, points, symmetric, type Box, type Point } from './outline.ts';

/** A mouse from above. As on the controllers' plane, its middle lies at 500. */
export const mouseBox: Box = { x: 380, y: -4, width: 226, height: 354 };

export const mouseBody = symmetric(
  points('500 0.5, 548 6, 586 36, 599 92, 601 150, 601.5 236, 584 296, 548 334, 500 345.5'),
);
/** On the right, round the wheel. */
export const mouseButton = points(
  '503 2!, 548 8, 584 38, 597 92, 599 142!, 503 142!, 503 139!, 515 133, 520 121!, 520 35!, 515 23, 503 17!',
);
/** On the left flank, the upper one and the lower one. */
export const sideButtons = [96.5, 160.5].map((y) =>
  points(`402 ${y}!, 390 ${y + 2}, 385 ${y + 12}, 385 ${y + 43}, 390 ${y + 53}, 402 ${y + 55}!`),
);
export const wheel: { at: Point; width: number; height: number } = { at: [500, 78], width: 24, height: 64 };
/** The hole that it stands in. Its ends tell that the wheel turns both ways. */
export const wheelSlot = { at: wheel.at, width: 34, height: 118 };

const part = (path: string, at = wheel.at): KeyShapes[string] => ({ at, anchor: at, path });

const [x, y] = wheel.at;
const half = wheelSlot.width / 2;
/** An end of the hole, with the arrow that lies in it: -1 is the upper one. */
const turn = (way: 1 | -1): KeyShapes[string] => {
  const end = way * (wheelSlot.height / 2 - half);
  return {
    ...part(
      `M${x - half} ${y + way * 35}V${y + end}A${half} ${half} 0 0 ${way < 0 ? 1 : 0} ${x + half} ${y + end}V${y + way * 35}Z`,
      [x, y + way * 46],
    ),
    sign: { path: `M-5.5 ${-2.5 * way}L0 ${3 * way}L5.5 ${-2.5 * way}`, scale: 1, width: 2.4 },
  };
};

/** All that can be pressed and turned, by the names that profiles use. */
export const mouseParts: KeyShapes = {
  MS_LEFT_CLICK: part(pathThrough(mirrored(mouseButton))),
  MS_MID_CLICK: part(pillPath(wheel.at, wheel.width, wheel.height)),
  MS_RIGHT_CLICK: part(pathThrough(mouseButton)),
  MS_BUTTON4: part(pathThrough(sideButtons[0]!)),
  MS_BUTTON5: part(pathThrough(sideButtons[1]!)),
  MS_WHEEL_UP: turn(-1),
  MS_WHEEL_DOWN: turn(1),
};
