import { modelTable } from './model-table.ts';
import type { DeepReadonly } from './read-only.ts';
import type { DriverName, ModeEntry, ModelEntry } from './types.ts';

export interface Match {
  entry: DeepReadonly<ModelEntry>;
  mode: DeepReadonly<ModeEntry>;
}

/** An id from the native library; null when it couldn't be read. */
export type TypeId = number | string | null | undefined;

export interface DeviceIds {
  vendorId: number;
  productId: number;
  deviceTypeId?: TypeId;
  deviceTypeThemeId?: TypeId;
}

const usbKey = (vendorId: number, productId: number): string => `${vendorId}:${productId}`;

const matches = new Map<string, Match[]>();
for (const entry of modelTable)
  for (const mode of entry.Modes ?? []) {
    const key = usbKey(mode.ConfigModeVid, mode.ConfigModePid);
    matches.set(key, [...(matches.get(key) ?? []), { entry, mode }]);
  }

/** Every mode with these USB ids, in the table's order. */
export const modesOf = ({ vendorId, productId }: DeviceIds): readonly Match[] =>
  matches.get(usbKey(vendorId, productId)) ?? [];

/** The product ids of all models that these drivers serve: by cable, and through these dongles. */
export function servedIdsOf(drivers: readonly DriverName[], dongles: readonly number[] = []): number[] {
  const served = modelTable.filter(({ Proxy }) => Proxy && drivers.includes(Proxy));
  const modes = served.flatMap(({ Modes = [] }) => Modes);
  const known = modes.filter(
    ({ Mode, ConfigModePid }) => Mode === 'Wired' || dongles.includes(ConfigModePid),
  );
  return [...new Set(known.map(({ ConfigModePid }) => ConfigModePid))];
}

/** 0 is an id like any other, and an id may come as text. */
const agrees = (asked: TypeId, own: number | undefined): boolean =>
  asked === undefined || asked === null || String(asked) === String(own);

/** Models can share a dongle; what its type then doesn't tell stays unknown. */
function editionsOf({ deviceTypeId, ...device }: DeviceIds): readonly Match[] {
  const modes = modesOf(device);
  const ofType = modes.filter(({ mode }) => agrees(deviceTypeId, mode.DeviceTypeId));
  if (ofType.length || new Set(modes.map(({ entry }) => entry)).size > 1) return ofType;
  return modes.filter(({ mode }) => mode.DeviceTypeId !== undefined);
}

/** An edition that the table doesn't know is served as the model's first one. */
export function findMode({ deviceTypeThemeId, ...device }: DeviceIds): Match | undefined {
  const editions = editionsOf(device);
  return editions.find(({ mode }) => agrees(deviceTypeThemeId, mode.DeviceTypeThemeId)) ?? editions[0];
}
