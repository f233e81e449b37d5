import { rowsFor } from '#common/models.ts';
import type { ModelWith } from '#ui/core/tables/pages.ts';

export type Side = 'up' | 'under' | 'left' | 'right';

/** A key's place beside the controller. The coordinates are those of the page's drawing. */
export interface Cell {
  key: string;
  x: number;
  y: number;
  /** Where the key's targets are shown: what the player has mapped it to. */
  side: Side;
  /** There is no room beside the key: its target is shown in place of it. */
  showsTargetInPlace?: boolean;
}

/** The layout of a model's mapping page. */
export interface MappingModel {
  /** The visible part of the page's drawing. Its width is the same for all models. */
  view: readonly [top: number, bottom: number];
  /** The upper left corner of the controller's own drawing on that of the page, and its scale. */
  picture: { x: number; y: number; scale: number };
  cells: readonly Cell[];
  /** For each key, the one that the focus moves to from there, where another element would be nearer. */
  focusMoves?: Readonly<Record<string, { up?: string; down?: string }>>;
  /** Where profiles keep the settings of the D-pad. */
  dPad?: 'BasicInfo.extend' | 'DPad';
  /** The player can choose how a key opens the Shift layer: while it is held, or with a press. */
  hasShiftModes?: boolean;
}

/** Cells below each other at the side of the page, evenly spaced. The keys' names are separated by spaces. */
function column(side: 'left' | 'right', [top, bottom]: readonly [number, number], keys: string): Cell[] {
  const x = side === 'left' ? 110 : 890;
  const names = keys.split(' ');
  const spacing = (bottom - top) / (names.length - 1);
  return names.map((key, index) => ({ key, x, y: top + spacing * index, side }));
}

/** Cells beside each other, at the same height: `{ L3: 390 }` is the cell of the key L3 at x = 390. */
const row = (side: Side, y: number, keys: Readonly<Record<string, number>>): Cell[] =>
  Object.entries(keys).map(([key, x]) => ({ key, x, y, side }));

/** A row above the controller that is so dense that targets are shown in place of their keys. */
const denseRow = (y: number, keys: Readonly<Record<string, number>>): Cell[] =>
  row('up', y, keys).map((cell) => ({ ...cell, showsTargetInPlace: true }));

/** For newer models that are not driven through the native library. */
const newerSettings = { dPad: 'BasicInfo.extend', hasShiftModes: true } satisfies Partial<MappingModel>;

/** The columns beside a controller whose left stick lies higher than the right one. */
const offsetSides = (height: readonly [top: number, bottom: number]): Cell[] => [
  ...column('left', height, 'L2 L1 L3 Up Left Under Right'),
  ...column('right', height, 'R2 R1 TRI CIR CRO SQU R3'),
];
/** The columns beside a controller whose sticks lie side by side. Its sticks have their cells below it. */
const levelSides = (faceKeys = 'TRI CIR CRO SQU'): Cell[] => [
  ...column('left', [175, 580], 'L2 L1 Left Up Under Right'),
  ...column('right', [175, 580], `R2 R1 ${faceKeys}`),
];

/** Without these, the focus would move up from the lower keys to the page's menu, not to the upper keys. */
const toTopRow = { FL1: { up: 'Sel' }, FR1: { up: 'Sta' } };

const V6: MappingModel = {
  view: [45, 685],
  picture: { x: 0, y: 0, scale: 1 },
  cells: [
    ...row('up', 138, { Sel: 405, Camera: 500, Sta: 595 }),
    ...offsetSides([138, 583]),
    ...row('under', 583, { FL1: 455, FR1: 545 }),
  ],
  focusMoves: toTopRow,
};

const H5ProCE: MappingModel = {
  ...newerSettings,
  view: [45, 710],
  picture: V6.picture,
  cells: [
    ...row('up', 138, { Sel: 375, FL2: 435, Camera: 500, FR2: 565, Sta: 625 }),
    ...offsetSides([138, 583]),
    ...row('under', 583, { FL1: 455, FR1: 545 }),
  ],
  focusMoves: { Camera: { down: 'FL1' }, FL1: { up: 'FL2' }, FR1: { up: 'FR2' } },
};

const W4_8K: MappingModel = {
  ...newerSettings,
  view: [60, 800],
  picture: { x: 0, y: 25, scale: 1 },
  cells: [
    ...row('up', 158, { Sel: 375, FL1: 435, Camera: 500, FR1: 565, Sta: 625 }),
    ...column('left', [90, 615], 'L2 L1 L3 Up Left Under Right FL2'),
    ...column('right', [90, 615], 'R2 R1 TRI CIR CRO SQU R3 FR2'),
    ...row('under', 710, { FL3: 437, FR3: 563 }),
  ],
  focusMoves: { FL2: { up: 'FL1' }, FR2: { up: 'FR1' }, FL3: { up: 'FL2' }, FR3: { up: 'FR2' } },
};

const smallerPicture = { x: 40, y: 46, scale: 661 / 720 };
const cellsBelowLevelSticks = row('under', 583, { L3: 390, FL1: 460, FR1: 541, R3: 610 });

const Z9CE: MappingModel = {
  ...newerSettings,
  view: [45, 710],
  picture: smallerPicture,
  cells: [
    ...denseRow(115, { Ext2: 376, Ext5: 435, Ext7: 500, Ext6: 567, Ext3: 624 }),
    ...denseRow(168, { Ext1: 376, Sel: 435, Camera: 500, Sta: 567, Ext4: 624 }),
    ...levelSides(),
    ...cellsBelowLevelSticks,
  ],
};

const Z9Pro: MappingModel = {
  view: [60, 685],
  picture: smallerPicture,
  cells: [
    ...denseRow(115, { C2: 376, T1: 435, T3: 500, T2: 567, C3: 624 }),
    ...denseRow(168, { C1: 376, Sel: 435, Camera: 500, Sta: 567, C4: 624 }),
    ...levelSides('CIR TRI CRO SQU'),
    ...cellsBelowLevelSticks,
  ],
};

const Z9XS: MappingModel = {
  view: [68, 710],
  picture: smallerPicture,
  cells: [
    ...row('up', 160, { Sel: 415, Camera: 478, Sta: 579 }),
    ...levelSides(),
    ...row('left', 583, { L3: 390 }),
    ...row('under', 583, { FL1: 458, FR1: 546 }),
    ...row('right', 583, { R3: 615 }),
  ],
  focusMoves: { FR1: toTopRow.FR1 },
  dPad: 'DPad',
};

const Z8M2: MappingModel = {
  view: [68, 685],
  picture: smallerPicture,
  cells: [
    ...row('up', 160, { Sel: 405, Camera: 500, Sta: 597 }),
    ...offsetSides([160, 580]),
    ...row('under', 583, { FL1: 443, FR1: 561 }),
  ],
  focusMoves: toTopRow,
};

const Z8MPro: MappingModel = {
  ...Z8M2,
  cells: Z8M2.cells.map((cell) => ({ ...cell, showsTargetInPlace: cell.side === 'up' })),
};

const P6S: MappingModel = {
  ...Z8M2,
  view: [68, 710],
  cells: Z8M2.cells.filter(({ key }) => key !== 'Camera'),
  dPad: 'DPad',
  hasShiftModes: true,
};

export const mappingModels = rowsFor<ModelWith<'mapping'>, MappingModel>({
  V6,
  Z9CE,
  H5ProCE,
  W4_8K,
  Z9Pro,
  Z8MPro,
  Z8M2,
  P6S,
  Z9XS,
});
