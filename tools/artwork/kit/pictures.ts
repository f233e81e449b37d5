/** Functions that draw pictures, by their paths under `static`. The paths of SVG pictures have no ending. */
export type Pictures = Record<string, () => string | Buffer>;
