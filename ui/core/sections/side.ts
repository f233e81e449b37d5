/** What a page edits on its first and on its second tab. */
export type Side = 'Left' | 'Right';

export const sideOf = (tab: number): Side => (tab === 1 ? 'Left' : 'Right');
