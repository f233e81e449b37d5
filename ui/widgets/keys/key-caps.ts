/** The outline of a key, as SVG path data. The middle of the key is at 0, 0. */
export interface KeyCap {
  width: number;
  outline: string;
}

/** The radii of the four corners, clockwise from the upper left one, as in CSS. */
type CornerRadii = readonly [topLeft: number, topRight: number, bottomRight: number, bottomLeft: number];

/** The usual height of a key, and the smallest width. */
export const KEY_SIZE = 36;

interface CapSize {
  width: number;
  height?: number;
}

function capWithCorners({ width, height = KEY_SIZE }: CapSize, radii: CornerRadii): KeyCap {
  const [right, bottom] = [width / 2, height / 2];
  const [left, top] = [-right, -bottom];
  const [topLeftRadius, topRightRadius, bottomRightRadius, bottomLeftRadius] = radii;
  /**
   * A round corner as path data. `dx` is 1 if the outline goes to the right in this corner, and -1 if it goes to the
   * left. `dy` is 1 for down, and -1 for up.
   */
  const corner = (radius: number, dx: 1 | -1, dy: 1 | -1): string =>
    `a${radius} ${radius} 0 0 1 ${dx * radius} ${dy * radius}`;
  // The outline goes clockwise around the key, beginning at the left end of its upper edge.
  const outline = [
    `M${left + topLeftRadius} ${top}H${right - topRightRadius}`,
    corner(topRightRadius, 1, 1),
    `V${bottom - bottomRightRadius}`,
    corner(bottomRightRadius, -1, 1),
    `H${left + bottomLeftRadius}`,
    corner(bottomLeftRadius, -1, -1),
    `V${top + topLeftRadius}`,
    corner(topLeftRadius, 1, -1),
    'Z',
  ].join('');
  return { width, outline };
}

const fourCorners = (radius: number): CornerRadii => [radius, radius, radius, radius];
/** The outline of a controller's key: a circle, or a bar with round ends if the key is wider. */
export const roundCap = (width = KEY_SIZE): KeyCap => capWithCorners({ width }, fourCorners(KEY_SIZE / 2));
/** The outline of a key on a keyboard or mouse, with slightly round corners. */
export const squareCap = (width = KEY_SIZE): KeyCap => capWithCorners({ width }, fourCorners(9));

/** The outlines of a left key and a right key, which are mirror images. `radii` are those of the left key. */
function capPair(size: CapSize, radii: CornerRadii): { left: KeyCap; right: KeyCap } {
  const [topLeft, topRight, bottomRight, bottomLeft] = radii;
  return {
    left: capWithCorners(size, radii),
    right: capWithCorners(size, [topRight, topLeft, bottomLeft, bottomRight]),
  };
}
const bumper = capPair({ width: 36, height: 26 }, [15, 6, 6, 6]);
const trigger = capPair({ width: 32 }, [18, 7, 7, 12]);
const backKey = capPair({ width: 28 }, [7, 14, 14, 7]);

/** The outlines of keys that have a special shape, by the names that are printed on controllers. */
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
