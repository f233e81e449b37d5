import type { Side } from '#common/records/profile.ts';

/** The stick or trigger that a page edits: the left one on its first tab, the right one on its second. */
export const sideOf = (tab: number): Side => (tab === 1 ? 'Left' : 'Right');
