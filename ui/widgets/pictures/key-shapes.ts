import { backKeysOf, type BackKeysPlace } from './back-keys.ts';
import { bodyOf, faceKeysOf, modelOf } from './bodies.ts';
import { circlePath, mirrored, pathThrough, pillPath, type Point } from './outline.ts';
import { letters, signs } from './signs.ts';

export interface KeyShape {
  /** The middle of the key. */
  at: Point;
  /** Where a line to the key ends: beside its sign. */
  anchor: Point;
  /** The radius of a key that has no room beside its sign: a line to such a key ends at its edge. */
  radius?: number;
  path: string;
  sign?: Sign;
}

interface Sign {
  path: string;
  scale: number;
  /** The width of its lines, before the sign is scaled. */
  width: number;
}

export const faceLetters = { TRI: 'Y', SQU: 'X', CIR: 'B', CRO: 'A' } as const;
const dPadDirections = { Up: [0, -1], Left: [-1, 0], Right: [1, 0], Under: [0, 1] } as const;

const movedBy = ([x, y]: Point, [dx, dy]: Point, distance: number): Point => [
  x + dx * distance,
  y + dy * distance,
];

/** Half the width of a D-pad's arm, as a share of its length. */
export const armWidth = 0.3;

/** One arm of the D-pad, with a tip that points to the middle, and rounded corners at the outer end. */
function armPath([x, y]: Point, [dx, dy]: Point, reach: number): string {
  const half = reach * armWidth;
  /** A point by its distance from the middle of the D-pad, along the arm and sideways. */
  const pointAt = (along: number, aside: number): string =>
    `${x + dx * along - dy * aside} ${y + dy * along + dx * aside}`;
  const corner = (side: 1 | -1): string => `Q${pointAt(reach, side * half)} `;
  return (
    `M${pointAt(half * 0.4, 0)}L${pointAt(half, half)}L${pointAt(reach - 3, half)}${corner(1)}${pointAt(reach, half - 3)}` +
    `L${pointAt(reach, 3 - half)}${corner(-1)}${pointAt(reach - 3, -half)}L${pointAt(half, -half)}Z`
  );
}

export const smallKey = { width: 18.4, height: 9.4 };
export const tinyKey = { width: 11, height: 9.4 };

/** The part of a key that can be seen above the upper edge of the controller. */
const topKeyPath = ([x, y]: Point): string =>
  `M${x - 14.3} ${y + 1}v-1a7.8 7.8 0 0 1 7.8 -7.8h13a7.8 7.8 0 0 1 7.8 7.8v1Z`;

export type KeyShapes = Readonly<Record<string, KeyShape>>;

function drawKeys(assetsFolder: string, backKeys?: BackKeysPlace): KeyShapes {
  const body = bodyOf(assetsFolder);
  const shapes: Record<string, KeyShape> = {};
  const add = (name: string, at: Point, path: string, otherFields: Partial<KeyShape> = {}): void => {
    shapes[name] = { at, anchor: at, path, ...otherFields };
  };
  /** Adds a key on the right side, and its mirror image on the left. */
  const addPair = (left: string, right: string, at: Point, outline: readonly Point[]): void => {
    add(left, [1000 - at[0], at[1]], pathThrough(mirrored(outline)));
    add(right, at, pathThrough(outline));
  };

  addPair('L1', 'R1', [651, 205], body.bumper);
  addPair('L2', 'R2', [641, 183], body.trigger);
  for (const [name, at, side] of [
    ['L3', body.leftStick, -1],
    ['R3', body.rightStick, 1],
  ] as const)
    add(name, at, circlePath(at, body.cap), { anchor: movedBy(at, [side, 0.6], body.cap * 0.4) });
  add('PS', body.home, circlePath(body.home, body.homeKey), {
    sign: { path: signs.PS!, scale: body.homeKey / 14, width: 2.4 },
  });
  for (const [name, at] of faceKeysOf(body))
    add(name, at, circlePath(at, body.faceKey), {
      radius: body.faceKey,
      sign: { path: letters[faceLetters[name]], scale: body.faceKey / 16, width: 1.9 },
    });
  for (const [name, direction] of Object.entries(dPadDirections))
    add(name, movedBy(body.dPad, direction, body.reach * 0.72), armPath(body.dPad, direction, body.reach));
  for (const [name, at] of Object.entries(body.smallKeys))
    add(name, at, pillPath(at, smallKey.width, smallKey.height), {
      anchor: movedBy(at, [0, -1], smallKey.height / 2 + 2),
      sign: { path: signs[name]!, scale: 1, width: 0.9 },
    });
  for (const [name, at] of Object.entries(body.tinyKeys))
    add(name, at, pillPath(at, tinyKey.width, tinyKey.height));
  for (const [name, at] of Object.entries(body.topKeys)) add(name, [at[0], at[1] - 4], topKeyPath(at));
  for (const { key, form, ...box } of backKeysOf(modelOf(assetsFolder), backKeys)) {
    if (!key) continue;
    const outline = form.outline.map(([x, y]): Point => [
      box.x + (key.startsWith('FR') ? form.width - x : x),
      box.y + y,
    ]);
    add(key, [box.x + box.width / 2, box.y + box.height / 2], pathThrough(outline));
  }
  return shapes;
}

const cachedShapes = new Map<string, KeyShapes>();

/** The shapes of all keys of an edition, by their names in profiles. */
export function keyShapes(assetsFolder: string, backKeys?: BackKeysPlace): KeyShapes {
  const cacheKey = `${assetsFolder} ${backKeys}`;
  const shapes = cachedShapes.get(cacheKey) ?? drawKeys(assetsFolder, backKeys);
  cachedShapes.set(cacheKey, shapes);
  return shapes;
}

/** The names in profiles of keys that have another name in the controller's input, or on the controller itself. */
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

/** The name of a key in profiles, by any of its names. */
export const profileNameOf = (key: string): string => profileNames[key] ?? key;

export const shapeOf = (shapes: KeyShapes, key: string): KeyShape | undefined => shapes[profileNameOf(key)];
