import { rowsFor } from '#common/models.ts';
import type { ModelWith } from '#ui/core/tables/pages.ts';

export type Side = 'up' | 'under' | 'left' | 'right';

/** A key beside the controller. */
export interface Cell {
  key: string;
  x: number;
  y: number;
  /** Where it shows what it has been mapped to. */
  side: Side;
  /** It shows what it does in its own place. */
  isSmall?: boolean;
}

export interface MappingModel {
  /** The part of the plane that is seen, from above to below. It is always as wide. */
  view: readonly [top: number, bottom: number];
  /** Where the controller's own plane begins on it, and how large that is there. */
  picture: { x: number; y: number; scale: number };
  cells: readonly Cell[];
  /** Where the focus goes from a key, when something else is nearer. */
  ways?: Readonly<Record<string, { up?: string; down?: string }>>;
  /** Where profiles keep the settings of the D-pad. */
  dPad?: 'BasicInfo.extend' | 'DPad';
  /** The player decides how a key opens the Shift layer. */
  hasShiftModes?: boolean;
}

/** At the edge of the plane, one below the other. */
function column(side: 'left' | 'right', [top, bottom]: readonly [number, number], keys: string): Cell[] {
  const x = side === 'left' ? 110 : 890;
  const names = keys.split(' ');
  const pitch = (bottom - top) / (names.length - 1);
  return names.map((key, index) => ({ key, x, y: top + pitch * index, side }));
}

const row = (side: Side, y: number, places: Readonly<Record<string, number>>, isSmall = false): Cell[] =>
  Object.entries(places).map(([key, x]) => ({ key, x, y, side, isSmall }));

const newerRaw = { dPad: 'BasicInfo.extend', hasShiftModes: true } satisfies Partial<MappingModel>;

const offsetSides = (place: readonly [number, number]): Cell[] => [
  ...column('left', place, 'L2 L1 L3 Up Left Under Right'),
  ...column('right', place, 'R2 R1 TRI CIR CRO SQU R3'),
];
const levelSides = (faceKeys = 'TRI CIR CRO SQU'): Cell[] => [
  ...column('left', [175, 580], 'L2 L1 Left Up Under Right'),
  ...column('right', [175, 580], `R2 R1 ${faceKeys}`),
];

/** Up there, the page's menu is nearer. */
const toTopRow = { FL1: { up: 'Sel' }, FR1: { up: 'Sta' } };

const V6: MappingModel = {
  view: [45, 685],
  picture: { x: 0, y: 0, scale: 1 },
  cells: [
    ...row('up', 138, { Sel: 405, Camera: 500, Sta: 595 }),
    ...offsetSides([138, 583]),
    ...row('under', 583, { FL1: 455, FR1: 545 }),
  ],
  ways: toTopRow,
};

const H5ProCE: MappingModel = {
  ...newerRaw,
  view: [45, 710],
  picture: V6.picture,
  cells: [
    ...row('up', 138, { Sel: 375, FL2: 435, Camera: 500, FR2: 565, Sta: 625 }),
    ...offsetSides([138, 583]),
    ...row('under', 583, { FL1: 455, FR1: 545 }),
  ],
  ways: { Camera: { down: 'FL1' }, FL1: { up: 'FL2' }, FR1: { up: 'FR2' } },
};

const W4_8K: MappingModel = {
  ...newerRaw,
  view: [60, 800],
  picture: { x: 0, y: 25, scale: 1 },
  cells: [
    ...row('up', 158, { Sel: 375, FL1: 435, Camera: 500, FR1: 565, Sta: 625 }),
    ...column('left', [90, 615], 'L2 L1 L3 Up Left Under Right FL2'),
    ...column('right', [90, 615], 'R2 R1 TRI CIR CRO SQU R3 FR2'),
    ...row('under', 710, { FL3: 437, FR3: 563 }),
  ],
  ways: { FL2: { up: 'FL1' }, FR2: { up: 'FR1' }, FL3: { up: 'FL2' }, FR3: { up: 'FR2' } },
};

const smaller = { x: 40, y: 46, scale: 661 / 720 };
const levelBelow = row('under', 583, { L3: 390, FL1: 460, FR1: 541, R3: 610 });

const Z9CE: MappingModel = {
  ...newerRaw,
  view: [45, 710],
  picture: smaller,
  cells: [
    ...row('up', 115, { Ext2: 376, Ext5: 435, Ext7: 500, Ext6: 567, Ext3: 624 }, true),
    ...row('up', 168, { Ext1: 376, Sel: 435, Camera: 500, Sta: 567, Ext4: 624 }, true),
    ...levelSides(),
    ...levelBelow,
  ],
};

const Z9Pro: MappingModel = {
  view: [60, 685],
  picture: smaller,
  cells: [
    ...row('up', 115, { C2: 376, T1: 435, T3: 500, T2: 567, C3: 624 }, true),
    ...row('up', 168, { C1: 376, Sel: 435, Camera: 500, Sta: 567, C4: 624 }, true),
    ...levelSides('CIR TRI CRO SQU'),
    ...levelBelow,
  ],
};

const Z9XS: MappingModel = {
  view: [68, 710],
  picture: smaller,
  cells: [
    ...row('up', 160, { Sel: 415, Camera: 478, Sta: 579 }),
    ...levelSides(),
    ...row('left', 583, { L3: 390 }),
    ...row('under', 583, { FL1: 458, FR1: 546 }),
    ...row('right', 583, { R3: 615 }),
  ],
  ways: { FR1: toTopRow.FR1 },
  dPad: 'DPad',
};

const Z8M2: MappingModel = {
  view: [68, 685],
  picture: smaller,
  cells: [
    ...row('up', 160, { Sel: 405, Camera: 500, Sta: 597 }),
    ...offsetSides([160, 580]),
    ...row('under', 583, { FL1: 443, FR1: 561 }),
  ],
  ways: toTopRow,
};

const Z8MPro: MappingModel = {
  ...Z8M2,
  cells: Z8M2.cells.map((cell) => ({ ...cell, isSmall: cell.side === 'up' })),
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
