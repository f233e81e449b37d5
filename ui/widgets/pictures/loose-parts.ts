import { someRows, type ModelName } from '#common/models.ts';
import { backKeysOf } from './back-keys.ts';
import type { Box } from './outline.ts';

/** A picture of the edition's folder, and its box on the plane. */
interface PlacedPicture extends Box {
  name: string;
}

/** "closerBackKeys" leave room for lines that lead to the keys. */
export type LoosePart = 'triggers' | 'backKeys' | 'closerBackKeys';

/** Triggers that the cover shows only in part. */
export const looseTriggers = someRows<PlacedPicture>({
  Z9XS: { name: 'L2R2', x: 256, y: 119, width: 490, height: 62 },
});

/** What a cover hides, shown beside it by the pages that need it. */
export const looseParts = (model: ModelName, part: LoosePart): readonly PlacedPicture[] =>
  part === 'triggers' ? [looseTriggers[model] ?? []].flat() : backKeysOf(model, part === 'closerBackKeys');
