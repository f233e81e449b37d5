/** The outline of a key, with its middle at 0, 0. */
export interface KeyCap {
  width: number;
  outline: string;
}

type CornerRadii = readonly [topLeft: number, topRight: number, bottomRight: number, bottomLeft: number];

const HEIGHT = 36;

function cap(width: number, radii: CornerRadii, height = HEIGHT): KeyCap {
  const [right, bottom] = [width / 2, height / 2];
  const [topLeft, topRight, bottomRight, bottomLeft] = radii;
  const corner = (radius: number, x: 1 | -1, y: 1 | -1): string =>
    `a${radius} ${radius} 0 0 1 ${x * radius} ${y * radius}`;
  const outline = [
    `M${topLeft - right} ${-bottom}H${right - topRight}`,
    corner(topRight, 1, 1),
    `V${bottom - bottomRight}`,
    corner(bottomRight, -1, 1),
    `H${bottomLeft - right}`,
    corner(bottomLeft, -1, -1),
    `V${topLeft - bottom}`,
    corner(topLeft, 1, -1),
    'Z',
  ].join('');
  return { width, outline };
}

export const roundCap = (width = HEIGHT): KeyCap => cap(width, [18, 18, 18, 18]);
export const squareCap = (width = HEIGHT): KeyCap => cap(width, [9, 9, 9, 9]);

const bumper = { left: cap(36, [15, 6, 6, 6], 26), right: cap(36, [6, 15, 6, 6], 26) };
const trigger = { left: cap(32, [18, 7, 7, 12]), right: cap(32, [7, 18, 12, 7]) };
const backKey = { left: cap(28, [7, 14, 14, 7]), right: cap(28, [14, 7, 7, 14]) };

/** The outlines of keys with a special shape, by the names that models give them. */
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
