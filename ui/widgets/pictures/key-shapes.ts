import { backKeysOf, type BackKey, type BackKeysPlace } from './back-keys.ts';
import { bodyOf, faceKeysOf, modelOf } from './bodies.ts';
import { circlePath, mirrored, pathThrough, pillPath, type Point } from './outline.ts';
import { letters, signs } from './signs.ts';

/** A key in the picture of a controller, or a part of a mouse that can be pressed or turned. */
export interface KeyShape {
  middle: Point;
  /** Where lines on the mapping page that lead to the key end: beside its sign, so that the sign stays visible. */
  anchor: Point;
  /** The radius of a round key without room beside its sign. Lines that lead to such a key end at its edge. */
  radius?: number;
  /** The outline of the key, as SVG path data. */
  path: string;
  sign?: Sign;
}

interface Sign {
  /** The lines of the sign, as SVG path data. The middle of the sign is at 0, 0. */
  path: string;
  scale: number;
  /** The thickness of the lines before the sign is scaled. */
  thickness: number;
}

export const faceLetters = { TRI: 'Y', SQU: 'X', CIR: 'B', CRO: 'A' } as const;
/** The direction of each arm from the middle of the D-pad, as x and y. */
const dPadDirections = { Up: [0, -1], Left: [-1, 0], Right: [1, 0], Under: [0, 1] } as const;

const movedBy = ([x, y]: Point, [directionX, directionY]: Point, distance: number): Point => [
  x + directionX * distance,
  y + directionY * distance,
];

/** Half the width of the D-pad's arms, as a share of their length. */
export const armHalfWidthShare = 0.3;
/** The radius of the corners at the outer end of an arm. */
const ARM_CORNER = 3;

/** One arm of the D-pad: a bar with a tip at its inner end, and two round corners at its outer end. */
function armPath([middleX, middleY]: Point, [directionX, directionY]: Point, length: number): string {
  const halfWidth = length * armHalfWidthShare;
  /** The point that is `along` units from the D-pad's middle, and `aside` units from the arm's centre line. */
  const pointAt = (along: number, aside: number): string => {
    const x = middleX + directionX * along - directionY * aside;
    const y = middleY + directionY * along + directionX * aside;
    return `${x} ${y}`;
  };
  /** The points on one side of the arm, from its inner end to its outer one. */
  const pointsOnSide = (side: 1 | -1) => ({
    inner: pointAt(halfWidth, side * halfWidth),
    cornerStart: pointAt(length - ARM_CORNER, side * halfWidth),
    corner: pointAt(length, side * halfWidth),
    cornerEnd: pointAt(length, side * (halfWidth - ARM_CORNER)),
  });
  const tip = pointAt(halfWidth * 0.4, 0);
  const [there, back] = [pointsOnSide(1), pointsOnSide(-1)];
  return [
    `M${tip}`,
    `L${there.inner}L${there.cornerStart}Q${there.corner} ${there.cornerEnd}`,
    `L${back.cornerEnd}Q${back.corner} ${back.cornerStart}L${back.inner}`,
    'Z',
  ].join('');
}

export const smallKey = { width: 18.4, height: 9.4 };
export const tinyKey = { width: 11, height: 9.4 };

/** A key on the controller's upper edge. It's a low arch, since the controller hides the lower part of the key. */
function topKeyPath([x, y]: Point): string {
  const [left, flatWidth, radius] = [x - 14.3, 13, 7.8];
  const leftCorner = `a${radius} ${radius} 0 0 1 ${radius} ${-radius}`;
  const rightCorner = `a${radius} ${radius} 0 0 1 ${radius} ${radius}`;
  return `M${left} ${y + 1}v-1${leftCorner}h${flatWidth}${rightCorner}v1Z`;
}

/** The shapes of keys, by the keys' names in profiles. */
export type KeyShapes = Readonly<Record<string, KeyShape>>;

function backKeyShape({ key, form, x: left, y: top, width, height }: BackKey): KeyShape {
  // Forms are drawn for the left hand. The names of keys for the right hand begin with "FR".
  const isMirrored = key?.startsWith('FR');
  const outline = form.outline.map(([x, y]): Point => [left + (isMirrored ? width - x : x), top + y]);
  const middle: Point = [left + width / 2, top + height / 2];
  return { middle, anchor: middle, path: pathThrough(outline) };
}

function drawKeys(assetsFolder: string, backKeys?: BackKeysPlace): KeyShapes {
  const body = bodyOf(assetsFolder);
  const shapes: Record<string, KeyShape> = {};
  const add = (name: string, middle: Point, path: string, otherFields: Partial<KeyShape> = {}): void => {
    shapes[name] = { middle, anchor: middle, path, ...otherFields };
  };
  /** Adds a left and a right key. `middle` and `outline` belong to the right key. The left key is its mirror image. */
  const addPair = (leftName: string, rightName: string, middle: Point, outline: readonly Point[]): void => {
    const [x, y] = middle;
    add(leftName, [1000 - x, y], pathThrough(mirrored(outline)));
    add(rightName, middle, pathThrough(outline));
  };
  /**
   * Adds a stick. Lines that lead to the stick end in the lower part of its cap, towards the controller's outer side:
   * -1 is left.
   */
  const addStick = (name: string, middle: Point, outerSide: -1 | 1): void => {
    const anchor = movedBy(middle, [outerSide, 0.6], body.capRadius * 0.4);
    add(name, middle, circlePath(middle, body.capRadius), { anchor });
  };

  addPair('L1', 'R1', [651, 205], body.bumper);
  addPair('L2', 'R2', [641, 183], body.trigger);
  addStick('L3', body.leftStick, -1);
  addStick('R3', body.rightStick, 1);
  add('PS', body.home, circlePath(body.home, body.homeKeyRadius), {
    sign: { path: signs.PS!, scale: body.homeKeyRadius / 14, thickness: 2.4 },
  });
  for (const [name, middle] of faceKeysOf(body))
    add(name, middle, circlePath(middle, body.faceKeyRadius), {
      radius: body.faceKeyRadius,
      sign: { path: letters[faceLetters[name]], scale: body.faceKeyRadius / 16, thickness: 1.9 },
    });
  for (const [name, direction] of Object.entries(dPadDirections)) {
    // The middle of the wide part of the D-pad's arm.
    const middle = movedBy(body.dPad, direction, body.armLength * 0.72);
    add(name, middle, armPath(body.dPad, direction, body.armLength));
  }
  for (const [name, middle] of Object.entries(body.smallKeys))
    add(name, middle, pillPath(middle, smallKey.width, smallKey.height), {
      // Lines that lead to a small key on the mapping page end just above the key.
      anchor: movedBy(middle, [0, -1], smallKey.height / 2 + 2),
      sign: { path: signs[name]!, scale: 1, thickness: 0.9 },
    });
  for (const [name, middle] of Object.entries(body.tinyKeys))
    add(name, middle, pillPath(middle, tinyKey.width, tinyKey.height));
  for (const [name, [x, y]] of Object.entries(body.topKeys)) add(name, [x, y - 4], topKeyPath([x, y]));
  for (const backKey of backKeysOf(modelOf(assetsFolder), backKeys))
    if (backKey.key) shapes[backKey.key] = backKeyShape(backKey);
  return shapes;
}

const cachedShapes = new Map<string, KeyShapes>();

export function keyShapes(assetsFolder: string, backKeys?: BackKeysPlace): KeyShapes {
  const cacheKey = `${assetsFolder} ${backKeys}`;
  const shapes = cachedShapes.get(cacheKey) ?? drawKeys(assetsFolder, backKeys);
  cachedShapes.set(cacheKey, shapes);
  return shapes;
}

/**
 * The keys' names in profiles, by their names in the controller's input, such as "DPad_Down", or on the controller
 * itself, such as "Menu".
 */
const profileNames: Readonly<Record<string, string>> = {
  A: 'CRO',
  B: 'CIR',
  X: 'SQU',
  Y: 'TRI',
  Home: 'PS',
  Share: 'Sel',
  View: 'Sel',
  Options: 'Sta',
  Menu: 'Sta',
  Capture: 'Camera',
  Screenshot: 'Camera',
  LB: 'L1',
  LT: 'L2',
  LSB: 'L3',
  RB: 'R1',
  RT: 'R2',
  RSB: 'R3',
  DPad_Up: 'Up',
  DPad_Left: 'Left',
  DPad_Right: 'Right',
  DPad_Down: 'Under',
  L4: 'FL1',
  L5: 'FL2',
  L6: 'FL3',
  R4: 'FR1',
  R5: 'FR2',
  R6: 'FR3',
  Ext1: 'C1',
  Ext2: 'C2',
  Ext3: 'C3',
  Ext4: 'C4',
  Ext5: 'T1',
  Ext6: 'T2',
  Ext7: 'T3',
};

/** The name that profiles use for a key. Any name of the key will do: "A" and "CRO" both return "CRO". */
export const profileNameOf = (key: string): string => profileNames[key] ?? key;

/** The shape of a key, which can have any of its names. Undefined if the picture doesn't show the key. */
export const shapeOf = (shapes: KeyShapes, key: string): KeyShape | undefined => shapes[profileNameOf(key)];
