import type { Side } from '#common/records/profile.ts';

/** The side of the stick or trigger that a tab shows. Tabs are counted from 1. */
export const sideOfTab = (tab: number): Side => (tab === 1 ? 'Left' : 'Right');
