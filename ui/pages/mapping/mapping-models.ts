import type { ModelName } from '#common/models.ts';

export type Side = 'up' | 'under' | 'left' | 'right';

/** A key beside the controller. */
export interface Cell {
  key: string;
  x: number;
  y: number;
  /** Where it shows what it has been mapped to. */
  side: Side;
}

export interface MappingModel {
  /** The plane of the page: left, top, width and height. */
  plane: readonly [number, number, number, number];
  /** Where the controller's own plane begins on it, and how large that is there. */
  picture: { x: number; y: number; scale: number };
  cells: readonly Cell[];
}

/** One cell a line: "Sel 405 138 up". */
const cellsOf = (table: string): Cell[] =>
  table.split('\n').map((line) => {
    const [key = '', x, y, side] = line.trim().split(/\s+/);
    return { key, x: Number(x), y: Number(y), side: side as Side };
  });

const V6: MappingModel = {
  plane: [-30, 45, 1060, 640],
  picture: { x: 0, y: 0, scale: 1 },
  cells: cellsOf(
    `Sel    405 138 up
     Camera 500 138 up
     Sta    595 138 up
     L2     110 138 left
     L1     110 215 left
     L3     110 285 left
     Up     110 360 left
     Left   110 435 left
     Under  110 508 left
     Right  110 583 left
     R2     890 138 right
     R1     890 215 right
     TRI    890 285 right
     CIR    890 360 right
     CRO    890 435 right
     SQU    890 508 right
     R3     890 583 right
     FL1    455 583 under
     FR1    545 583 under`,
  ),
};

export const mappingModels = { V6 } satisfies { readonly [Name in ModelName]?: MappingModel };
