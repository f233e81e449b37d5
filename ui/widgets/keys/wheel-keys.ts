import { withRowsOfRelatives, type ModelName } from '#common/models.ts';
import { getDeviceConfig } from '#ui/core/store/device-features.ts';

/** Keys that a direction of a stick can't press, though other keys can be mapped to them. */
const excludedTargets = withRowsOfRelatives<readonly string[]>({ P6S: ['Shift'] });

/** The keys that a direction of a stick or of the motion sensor can press. */
export function wheelKeys(): string[] {
  const { productType, MappingList = [] } = getDeviceConfig();
  const excluded = excludedTargets[productType as ModelName] ?? [];
  return MappingList.filter((key) => !excluded.includes(key));
}
