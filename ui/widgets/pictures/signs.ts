// The signs in this file are SVG path data of lines. The middle of each sign is at 0, 0.

/** The letters on a controller's keys, about 10 units high. */
export const letters = {
  Y: 'M-4.3-5.2L0 .3 4.3-5.2M0 .3V5.2',
  X: 'M-4-5.2L4 5.2M4-5.2L-4 5.2',
  B: 'M-3.4-5.2V5.2H.8A2.95 2.95 0 0 0 .8-.5H-3.4M.3-.5A2.35 2.35 0 0 0 .3-5.2H-3.4',
  A: 'M-4.6 5.2L0-5.4 4.6 5.2M-2.9 1.7H2.9',
};

/**
 * The signs on a controller's other keys, by the keys' names in profiles. They are about 5 units high, except that of
 * the home key (PS).
 */
export const signs: Record<string, string> = {
  PS: 'M-6-5L0 6 6-5',
  Sel: 'M-2.8-2.2H1.2V.8H-2.8ZM-1 2.4H3V-.6',
  Sta: 'M-3-2.1H3M-3 0H3M-3 2.1H3',
  Camera: 'M-3-1.4V-2.2H-1.6M3-1.4V-2.2H1.6M-3 1.4V2.2H-1.6M3 1.4V2.2H1.6',
  M: 'M-2.2 2.1V-2.1L0 .6 2.2-2.1V2.1',
};
