/**
 * Functions that draw pictures, by the path of each under `static`. Paths without an ending are those of SVG pictures.
 */
export type Pictures = Record<string, () => string | Buffer>;
