import type { ModelName } from '#common/models.ts';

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
  /** The keys that the focus goes to, where something else is nearer. */
  up?: string;
  down?: string;
}

export interface MappingModel {
  /** The plane of the page: left, top, width and height. */
  plane: readonly [number, number, number, number];
  /** Where the controller's own plane begins on it, and how large that is there. */
  picture: { x: number; y: number; scale: number };
  cells: readonly Cell[];
  /** Where profiles keep the settings of the D-pad. */
  dPad?: 'BasicInfo.extend' | 'DPad';
  /** The player decides how a key opens the Shift layer. */
  hasShiftModes?: boolean;
}

/** One cell a line, such as "FL1 455 583 under up=FL2". */
const cellsOf = (table: string): Cell[] =>
  table.split('\n').map((line) => {
    const [key = '', x, y, side, ...more] = line.trim().split(/\s+/);
    const further = more.map((word) => word.split('=')).map(([name, value]) => [name, value ?? true]);
    return { key, x: Number(x), y: Number(y), side: side as Side, ...Object.fromEntries(further) };
  });

const offsetColumns = `L2 110 138 left
  L1    110 215 left
  L3    110 285 left
  Up    110 360 left
  Left  110 435 left
  Under 110 508 left
  Right 110 583 left
  R2    890 138 right
  R1    890 215 right
  TRI   890 285 right
  CIR   890 360 right
  CRO   890 435 right
  SQU   890 508 right
  R3    890 583 right`;

const V6: MappingModel = {
  plane: [-30, 45, 1060, 640],
  picture: { x: 0, y: 0, scale: 1 },
  cells: cellsOf(`Sel 405 138 up
    Camera 500 138 up
    Sta    595 138 up
    ${offsetColumns}
    FL1    455 583 under
    FR1    545 583 under`),
};

const V7: MappingModel = {
  ...V6,
  plane: [-30, 45, 1060, 665],
  cells: cellsOf(`Sel 375 138 up
    FL2    435 138 up
    Camera 500 138 up down=FL1
    FR2    565 138 up
    Sta    625 138 up
    ${offsetColumns}
    FL1    455 583 under up=FL2
    FR1    545 583 under up=FR2`),
  dPad: 'BasicInfo.extend',
  hasShiftModes: true,
};

const Z9CE: MappingModel = {
  plane: [-30, 45, 1060, 665],
  picture: { x: 41, y: 46, scale: 661 / 720 },
  cells: cellsOf(`Ext2 376 115 up isSmall
    Ext5   435 115 up isSmall
    Ext7   500 115 up isSmall
    Ext6   567 115 up isSmall
    Ext3   624 115 up isSmall
    Ext1   376 168 left isSmall
    Sel    435 168 under isSmall
    Camera 500 168 under isSmall
    Sta    567 168 under isSmall
    Ext4   624 168 right isSmall
    L2     110 175 left
    L1     110 252 left
    Left   110 335 left
    Up     110 420 left
    Under  110 500 left
    Right  110 580 left
    R2     890 175 right
    R1     890 252 right
    TRI    890 335 right
    CIR    890 420 right
    CRO    890 500 right
    SQU    890 580 right
    L3     390 583 under
    FL1    460 583 under
    FR1    541 583 under
    R3     610 583 under`),
  dPad: 'BasicInfo.extend',
  hasShiftModes: true,
};

const W4_8K: MappingModel = {
  plane: [-30, 60, 1060, 730],
  picture: { x: 0, y: 25, scale: 1 },
  cells: cellsOf(`Sel 375 158 up
    FL1    435 158 up
    Camera 500 158 up
    FR1    565 158 up
    Sta    625 158 up
    L2     110  90 left
    L1     110 165 left
    L3     110 240 left
    Up     110 315 left
    Left   110 390 left
    Under  110 465 left
    Right  110 540 left
    FL2    110 615 left up=FL1
    R2     890  90 right
    R1     890 165 right
    TRI    890 240 right
    CIR    890 315 right
    CRO    890 390 right
    SQU    890 465 right
    R3     890 540 right
    FR2    890 615 right up=FR1
    FL3    437 710 under up=FL2
    FR3    563 710 under up=FR2`),
  dPad: 'BasicInfo.extend',
  hasShiftModes: true,
};

export const mappingModels = { V6, Solvanta: V6, V7, H5ProCE: V7, Z9CE, W4_8K } satisfies {
  readonly [Name in ModelName]?: MappingModel;
};
