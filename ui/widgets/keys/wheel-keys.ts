import { someRows, type ModelName } from '#common/models.ts';
import { getDeviceConfig } from '#ui/core/store/device-features.ts';

/** What a key of the controller can press, but none of a stick's directions. */
const keysAlone = someRows<readonly string[]>({ P6S: ['Shift'] });

/** The controller's keys that a direction can press. */
export function wheelKeys(): string[] {
  const { productType, MappingList = [] } = getDeviceConfig();
  const left = keysAlone[productType as ModelName] ?? [];
  return MappingList.filter((key) => !left.includes(key));
}
