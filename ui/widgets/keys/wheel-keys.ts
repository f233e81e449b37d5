import { someRows, type ModelName } from '#common/models.ts';
import { getDeviceConfig } from '#ui/core/store/device-features.ts';

/** Targets that a key of the controller can have, but not the direction of a stick. */
const excludedTargets = someRows<readonly string[]>({ P6S: ['Shift'] });

/** The controller's keys that a direction of a stick or of the motion sensor can press. */
export function wheelKeys(): string[] {
  const { productType, MappingList = [] } = getDeviceConfig();
  const excluded = excludedTargets[productType as ModelName] ?? [];
  return MappingList.filter((key) => !excluded.includes(key));
}
