import { modelTable } from './model-table.ts';
import type { DeepReadonly } from './read-only.ts';
import type { DriverName, ModeEntry, ModelEntry } from './types.ts';

/**
 * What the catalogue has on a device: the entry of its model, and the mode in which it's connected, such as by cable.
 */
export interface Match {
  entry: DeepReadonly<ModelEntry>;
  mode: DeepReadonly<ModeEntry>;
}

/** An id that the native library reports, such as for the device's edition. Null if it couldn't be read. */
export type TypeId = number | string | null | undefined;

/** The ids that tell which model and edition a device is. */
export interface DeviceIds {
  vendorId: number;
  productId: number;
  /** Tells apart models, or editions of a model, that have the same product id. */
  deviceTypeId?: TypeId;
  /** Tells apart editions that also have the same `deviceTypeId`. */
  deviceTypeThemeId?: TypeId;
}

const usbKey = (vendorId: number, productId: number): string => `${vendorId}:${productId}`;

/** All modes in the catalogue, by their USB ids. Several models or editions can have the same ids. */
const matchesByUsbIds = new Map<string, Match[]>();
for (const entry of modelTable)
  for (const mode of entry.Modes ?? []) {
    const key = usbKey(mode.ConfigModeVid, mode.ConfigModePid);
    const matches = matchesByUsbIds.get(key) ?? [];
    matchesByUsbIds.set(key, [...matches, { entry, mode }]);
  }

/**
 * Finds everything in the catalogue that a device with these USB ids can be: each model and mode with the same ids, in
 * the catalogue's order. Empty if no model has these ids.
 */
export const findModes = ({ vendorId, productId }: DeviceIds): readonly Match[] =>
  matchesByUsbIds.get(usbKey(vendorId, productId)) ?? [];

/**
 * The USB product ids of the devices that these drivers serve: all their controllers that are connected by cable, but
 * only the given receivers.
 */
export function productIdsServedBy(
  drivers: readonly DriverName[],
  receiverIds: readonly number[] = [],
): number[] {
  const entries = modelTable.filter(({ Proxy }) => Proxy && drivers.includes(Proxy));
  const modes = entries.flatMap(({ Modes = [] }) => Modes);
  const servedModes = modes.filter(
    ({ Mode, ConfigModePid }) => Mode === 'Wired' || receiverIds.includes(ConfigModePid),
  );
  const productIds = servedModes.map(({ ConfigModePid }) => ConfigModePid);
  return [...new Set(productIds)];
}

/** True if the device's id is the one in the catalogue, or if it's unknown: undefined or null, but not 0. */
function fitsId(deviceId: TypeId, catalogueId: number | undefined): boolean {
  const isUnknown = deviceId === undefined || deviceId === null;
  return isUnknown || String(deviceId) === String(catalogueId);
}

/** The modes that the device can have, by its USB ids and its `deviceTypeId`. Empty if the model is unclear. */
function findPossibleModes({ deviceTypeId, ...usbIds }: DeviceIds): readonly Match[] {
  const matches = findModes(usbIds);
  const matchesOfType = matches.filter(({ mode }) => fitsId(deviceTypeId, mode.DeviceTypeId));
  if (matchesOfType.length) return matchesOfType;
  // The catalogue lacks this type, so the device may be a new edition. If several models have its USB ids, it's unclear
  // of which one.
  const models = new Set(matches.map(({ entry }) => entry));
  if (models.size > 1) return [];
  // A new edition has the same modes as the known ones. A mode without a type belongs to a model without editions, so
  // the device must be another model.
  return matches.filter(({ mode }) => mode.DeviceTypeId !== undefined);
}

/**
 * Finds the device's model and mode in the catalogue. A device of an unknown edition counts as the model's first one.
 * Undefined if the catalogue lacks the device, or if the model is unclear.
 */
export function findMode({ deviceTypeThemeId, ...device }: DeviceIds): Match | undefined {
  const possibleModes = findPossibleModes(device);
  const modeOfTheme = possibleModes.find(({ mode }) => fitsId(deviceTypeThemeId, mode.DeviceTypeThemeId));
  return modeOfTheme ?? possibleModes[0];
}
