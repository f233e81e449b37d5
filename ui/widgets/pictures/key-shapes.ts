import { backKeysOf, type BackKeysPlace } from './back-keys.ts';
import { bodyOf, faceKeysOf, modelOf } from './bodies.ts';
import { circlePath, mirrored, pathThrough, pillPath, type Point } from './outline.ts';
import { letters, signs } from './signs.ts';

interface KeyShape {
  /** Its middle. */
  at: Point;
  /** Where a line to the key ends: beside its sign. */
  anchor: Point;
  /** Of a key that has no room beside its sign: the line ends on its edge. */
  radius?: number;
  path: string;
  sign?: Sign;
}

interface Sign {
  path: string;
  scale: number;
  /** Of its lines, before it is scaled. */
  width: number;
}

export const faceLetters = { TRI: 'Y', SQU: 'X', CIR: 'B', CRO: 'A' } as const;
const arrows = { Up: [0, -1], Left: [-1, 0], Right: [1, 0], Under: [0, 1] } as const;

const away = ([x, y]: Point, [dx, dy]: Point, distance: number): Point => [
  x + dx * distance,
  y + dy * distance,
];

/** The share of an arm's length that is half its width. */
export const armWidth = 0.3;

/** One arm of the D-pad, with its tip pointing to the middle. */
function armPath([x, y]: Point, [dx, dy]: Point, reach: number): string {
  const half = reach * armWidth;
  const place = (along: number, aside: number): string =>
    `${x + dx * along - dy * aside} ${y + dy * along + dx * aside}`;
  const corner = (side: number): string => `Q${place(reach, side * half)} `;
  return (
    `M${place(half * 0.4, 0)}L${place(half, half)}L${place(reach - 3, half)}${corner(1)}${place(reach, half - 3)}` +
    `L${place(reach, 3 - half)}${corner(-1)}${place(reach - 3, -half)}L${place(half, -half)}Z`
  );
}

export const smallKey = { width: 18.4, height: 9.4 };
export const tinyKey = { width: 11, height: 9.4 };

/** What looks out from behind the upper edge. */
const topKeyPath = ([x, y]: Point): string =>
  `M${x - 14.3} ${y + 1}v-1a7.8 7.8 0 0 1 7.8 -7.8h13a7.8 7.8 0 0 1 7.8 7.8v1Z`;

export type KeyShapes = Readonly<Record<string, KeyShape>>;

function drawKeys(assetsFolder: string, backKeys?: BackKeysPlace): KeyShapes {
  const body = bodyOf(assetsFolder);
  const shapes: Record<string, KeyShape> = {};
  const add = (name: string, at: Point, path: string, more: Partial<KeyShape> = {}): void => {
    shapes[name] = { at, anchor: at, path, ...more };
  };
  const pair = (left: string, right: string, at: Point, points: readonly Point[]): void => {
    add(left, [1000 - at[0], at[1]], pathThrough(mirrored(points)));
    add(right, at, pathThrough(points));
  };

  pair('L1', 'R1', [651, 205], body.bumper);
  pair('L2', 'R2', [641, 183], body.trigger);
  for (const [name, at, side] of [
    ['L3', body.leftStick, -1],
    ['R3', body.rightStick, 1],
  ] as const)
    add(name, at, circlePath(at, body.cap), { anchor: away(at, [side, 0.6], body.cap * 0.4) });
  add('PS', body.home, circlePath(body.home, body.homeKey), {
    sign: { path: signs.PS!, scale: body.homeKey / 14, width: 2.4 },
  });
  for (const [name, at] of faceKeysOf(body))
    add(name, at, circlePath(at, body.faceKey), {
      radius: body.faceKey,
      sign: { path: letters[faceLetters[name]], scale: body.faceKey / 16, width: 1.9 },
    });
  for (const [name, way] of Object.entries(arrows))
    add(name, away(body.dPad, way, body.reach * 0.72), armPath(body.dPad, way, body.reach));
  for (const [name, at] of Object.entries(body.smallKeys))
    add(name, at, pillPath(at, smallKey.width, smallKey.height), {
      anchor: away(at, [0, -1], smallKey.height / 2 + 2),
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

const drawn = new Map<string, KeyShapes>();

/** All keys of an edition, by the names that profiles use. Each edition is drawn once. */
export function keyShapes(assetsFolder: string, backKeys?: BackKeysPlace): KeyShapes {
  const name = `${assetsFolder} ${backKeys}`;
  const shapes = drawn.get(name) ?? drawKeys(assetsFolder, backKeys);
  drawn.set(name, shapes);
  return shapes;
}

/** What else keys are called: by a controller's input, or on the controller. */
const otherNames: Readonly<Record<string, string>> = {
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

/** As profiles call a key, by any of its names. */
export const profileNameOf = (key: string): string => otherNames[key] ?? key;

export const shapeOf = (shapes: KeyShapes, key: string): KeyShape | undefined => shapes[profileNameOf(key)];
