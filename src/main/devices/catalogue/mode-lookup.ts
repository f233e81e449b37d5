import { modelTable } from './model-table.ts';
import type { DeepReadonly } from './read-only.ts';
import type { DriverName, ModeEntry, ModelEntry } from './types.ts';

/** A device in the catalogue: its model, and the mode that it is connected in. */
export interface Match {
  entry: DeepReadonly<ModelEntry>;
  mode: DeepReadonly<ModeEntry>;
}

/** An id from the native library. Null if it couldn't be read. */
export type TypeId = number | string | null | undefined;

export interface DeviceIds {
  vendorId: number;
  productId: number;
  deviceTypeId?: TypeId;
  deviceTypeThemeId?: TypeId;
}

const usbKey = (vendorId: number, productId: number): string => `${vendorId}:${productId}`;

const matchesByUsbIds = new Map<string, Match[]>();
for (const entry of modelTable)
  for (const mode of entry.Modes ?? []) {
    const key = usbKey(mode.ConfigModeVid, mode.ConfigModePid);
    matchesByUsbIds.set(key, [...(matchesByUsbIds.get(key) ?? []), { entry, mode }]);
  }

/** Every mode with these USB ids, in the table's order. */
export const modesOf = ({ vendorId, productId }: DeviceIds): readonly Match[] =>
  matchesByUsbIds.get(usbKey(vendorId, productId)) ?? [];

/** The product ids of all models that these drivers serve: those by cable, and those of the given dongles. */
export function servedIdsOf(drivers: readonly DriverName[], dongles: readonly number[] = []): number[] {
  const entries = modelTable.filter(({ Proxy }) => Proxy && drivers.includes(Proxy));
  const modes = entries.flatMap(({ Modes = [] }) => Modes);
  const servedModes = modes.filter(
    ({ Mode, ConfigModePid }) => Mode === 'Wired' || dongles.includes(ConfigModePid),
  );
  return [...new Set(servedModes.map(({ ConfigModePid }) => ConfigModePid))];
}

/** An unknown id matches everything. 0 is a valid id, and ids can be texts. */
const isSameId = (id: TypeId, catalogueId: number | undefined): boolean =>
  id === undefined || id === null || String(id) === String(catalogueId);

/**
 * The editions that a device can be. A type that the catalogue lacks stands for every edition with a type if the USB
 * ids belong to one model, and for none if several models share them, such as a dongle.
 */
function editionsOf({ deviceTypeId, ...device }: DeviceIds): readonly Match[] {
  const modes = modesOf(device);
  const ofType = modes.filter(({ mode }) => isSameId(deviceTypeId, mode.DeviceTypeId));
  if (ofType.length || new Set(modes.map(({ entry }) => entry)).size > 1) return ofType;
  return modes.filter(({ mode }) => mode.DeviceTypeId !== undefined);
}

/** The device's entry in the catalogue. An unknown edition counts as the model's first one. */
export function findMode({ deviceTypeThemeId, ...device }: DeviceIds): Match | undefined {
  const editions = editionsOf(device);
  return editions.find(({ mode }) => isSameId(deviceTypeThemeId, mode.DeviceTypeThemeId)) ?? editions[0];
}
