import { modelTableFor } from '#common/models.ts';
import type { ModelWithPage } from '#ui/core/tables/pages.ts';

/** A direction, as seen from a key. */
export type Side = 'up' | 'under' | 'left' | 'right';

/** A key's place beside the controller, on the page's drawing. */
export interface Cell {
  key: string;
  x: number;
  y: number;
  /** Where the targets are shown: the keys that the player has mapped this key to. */
  side: Side;
  /** The target replaces the key's own sign, as there is no room beside it. */
  showsTargetInPlace?: boolean;
}

export interface MappingModel {
  /** The visible part of the page's drawing. Its width is the same for all models. */
  view: readonly [top: number, bottom: number];
  /** The upper left corner of the controller's picture on the page's drawing, and its scale. */
  picture: { x: number; y: number; scale: number };
  cells: readonly Cell[];
  /** Which key gets the focus when the player moves it up or down from a key. By default, the nearest one. */
  focusMoves?: Readonly<Record<string, { up?: string; down?: string }>>;
  /** The path of the D-pad's settings in a profile. */
  dPad?: 'BasicInfo.extend' | 'DPad';
  /** The player can choose how a key opens the Shift layer: while it is held, or with a press. */
  hasShiftModes?: boolean;
}

/** The y of the first and the last cell in a column. */
type Height = readonly [top: number, bottom: number];

/** The cells of a column, evenly spaced. The names of their keys are separated by spaces. */
function column(side: 'left' | 'right', [top, bottom]: Height, keys: string): Cell[] {
  const x = side === 'left' ? 110 : 890;
  const names = keys.split(' ');
  const height = bottom - top;
  const spacing = height / (names.length - 1);
  return names.map((key, index) => ({ key, x, y: top + spacing * index, side }));
}

type CellPositions = Readonly<Record<string, number>>;

/** The cells of a row: `{ L3: 390 }` places the cell of the key L3 at x = 390. */
function row(side: Side, y: number, positions: CellPositions): Cell[] {
  return Object.entries(positions).map(([key, x]) => ({ key, x, y, side }));
}

/** A row whose cells are so close that there is no room for targets beside the keys. */
function denseRow(y: number, positions: CellPositions): Cell[] {
  return row('up', y, positions).map((cell) => ({ ...cell, showsTargetInPlace: true }));
}

/** The columns for a controller whose left stick lies higher than the right one. */
function columnsForOffsetSticks(height: Height): Cell[] {
  return [
    ...column('left', height, 'L2 L1 L3 Up Left Under Right'),
    ...column('right', height, 'R2 R1 TRI CIR CRO SQU R3'),
  ];
}

/** The columns for a controller whose sticks lie at the same height. Their cells lie below the controller. */
function columnsForLevelSticks(faceKeys = 'TRI CIR CRO SQU'): Cell[] {
  return [
    ...column('left', [175, 580], 'L2 L1 Left Up Under Right'),
    ...column('right', [175, 580], `R2 R1 ${faceKeys}`),
  ];
}

/** For newer models that don't use the native library. */
const newerSettings = { dPad: 'BasicInfo.extend', hasShiftModes: true } satisfies Partial<MappingModel>;

/** The player can move the focus from the lower keys to the top row. By default, it would go to the page's menu. */
const toTopRow = { FL1: { up: 'Sel' }, FR1: { up: 'Sta' } };
/** From the key in the middle of the top row, the focus moves down to the lower keys, and not to a key at the side. */
const fromTopRow = { Camera: { down: 'FL1' } };

const V6: MappingModel = {
  view: [45, 685],
  picture: { x: 0, y: 0, scale: 1 },
  cells: [
    ...row('up', 138, { Sel: 405, Camera: 500, Sta: 595 }),
    ...columnsForOffsetSticks([138, 583]),
    ...row('under', 583, { FL1: 455, FR1: 545 }),
  ],
  focusMoves: { ...toTopRow, ...fromTopRow },
};

const H5ProCE: MappingModel = {
  ...newerSettings,
  view: [45, 710],
  picture: V6.picture,
  cells: [
    ...row('up', 138, { Sel: 375, FL2: 435, Camera: 500, FR2: 565, Sta: 625 }),
    ...columnsForOffsetSticks([138, 583]),
    ...row('under', 583, { FL1: 455, FR1: 545 }),
  ],
  focusMoves: { ...fromTopRow, FL1: { up: 'FL2' }, FR1: { up: 'FR2' } },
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
  focusMoves: {
    Camera: { down: 'FL3' },
    FL2: { up: 'FL1' },
    FR2: { up: 'FR1' },
    FL3: { up: 'FL2' },
    FR3: { up: 'FR2' },
  },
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
    ...columnsForLevelSticks(),
    ...cellsBelowLevelSticks,
  ],
};

const Z9Pro: MappingModel = {
  view: [60, 685],
  picture: smallerPicture,
  cells: [
    ...denseRow(115, { C2: 376, T1: 435, T3: 500, T2: 567, C3: 624 }),
    ...denseRow(168, { C1: 376, Sel: 435, Camera: 500, Sta: 567, C4: 624 }),
    ...columnsForLevelSticks('CIR TRI CRO SQU'),
    ...cellsBelowLevelSticks,
  ],
};

const Z9XS: MappingModel = {
  view: [68, 710],
  picture: smallerPicture,
  cells: [
    ...row('up', 160, { Sel: 415, Camera: 478, Sta: 579 }),
    ...columnsForLevelSticks(),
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
    ...columnsForOffsetSticks([160, 580]),
    ...row('under', 583, { FL1: 443, FR1: 561 }),
  ],
  focusMoves: { ...toTopRow, ...fromTopRow },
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

export const mappingModels = modelTableFor<ModelWithPage<'mapping'>, MappingModel>({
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
