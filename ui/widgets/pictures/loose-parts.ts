import type { ModelName } from '#common/models.ts';
import type { Box } from './outline.ts';

/** A picture of the edition's folder, and its box on the plane. */
interface PlacedPicture extends Box {
  name: string;
}

/** "backKeysInside" lie closer together, below the middle of the controller. */
export type LoosePart = 'triggers' | 'backKeys' | 'backKeysInside';

const backKeys = (left: number, right: number, y: number): PlacedPicture[] => [
  { name: 'L4', x: left, y, width: 82, height: 59 },
  { name: 'R4', x: right, y, width: 82, height: 59 },
];

/** What a cover hides, shown beside it by the pages that need it. */
export const looseParts: Partial<Record<ModelName, Record<LoosePart, PlacedPicture[]>>> = {
  Z9XS: {
    triggers: [{ name: 'L2R2', x: 256, y: 119, width: 490, height: 62 }],
    backKeys: backKeys(354, 567, 477),
    backKeysInside: backKeys(416, 514, 437),
  },
};
