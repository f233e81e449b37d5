import type { Side } from '#common/records/profile.ts';

/** What a page edits on its first and on its second tab. */
export const sideOf = (tab: number): Side => (tab === 1 ? 'Left' : 'Right');
