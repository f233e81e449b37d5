/** The outline of a key round the point 0, 0. */
export interface KeyCap {
  width: number;
  outline: string;
}

/** The corners from the top left one clockwise. */
type Corners = readonly [number, number, number, number];

const HEIGHT = 36;

function cap(width: number, corners: Corners, height = HEIGHT): KeyCap {
  const [x, y] = [width / 2, height / 2];
  const [a, b, c, d] = corners;
  return {
    width,
    outline: `M${a - x} ${-y}H${x - b}a${b} ${b} 0 0 1 ${b} ${b}V${y - c}a${c} ${c} 0 0 1 ${-c} ${c}H${d - x}a${d} ${d} 0 0 1 ${-d} ${-d}V${a - y}a${a} ${a} 0 0 1 ${a} ${-a}Z`,
  };
}

export const roundCap = (width = HEIGHT): KeyCap => cap(width, [18, 18, 18, 18]);
export const squareCap = (width = HEIGHT): KeyCap => cap(width, [9, 9, 9, 9]);

const bumper = { left: cap(36, [15, 6, 6, 6], 26), right: cap(36, [6, 15, 6, 6], 26) };
const trigger = { left: cap(32, [18, 7, 7, 12]), right: cap(32, [7, 18, 12, 7]) };
const backKey = { left: cap(28, [7, 14, 14, 7]), right: cap(28, [14, 7, 7, 14]) };

/** Keys that are known by their shape. */
export const shapedCaps: Readonly<Record<string, KeyCap>> = {
  LB: bumper.left,
  RB: bumper.right,
  LT: trigger.left,
  RT: trigger.right,
  L4: backKey.left,
  L5: backKey.left,
  L6: backKey.left,
  R4: backKey.right,
  R5: backKey.right,
  R6: backKey.right,
};
