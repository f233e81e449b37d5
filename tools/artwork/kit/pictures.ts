/** How to draw each picture, by its path under "static"; without an ending it is a vector picture. */
export type Pictures = Record<string, () => string | Buffer>;
