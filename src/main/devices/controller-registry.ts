import type { DeviceConfig, DeviceRecord } from '#common/records/device.ts';
import type { ProfileSlot, Slot } from '#common/records/profile.ts';
import { profileKey, profileOf } from '#common/store/devices.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { deviceModels, type UnrecognizedDevice } from './catalogue/device-models.ts';
import type { TypeId } from './catalogue/mode-lookup.ts';

type Device = DeviceRecord['device'] & { deviceTypeId?: TypeId; deviceTypeThemeId?: TypeId; type?: TypeId };

/**
 * The part of a HID path that all interfaces of one controller share. Undefined if the path has none. The system
 * spells "Col" in either case.
 */
export const uniqueIdOf = (path: string): string | undefined =>
  /col.*&([a-z\d]{5,15})&/is.exec(path)?.[1] ?? path.split('&')[3];

const newRecord = (device: Device): Omit<DeviceRecord, keyof DeviceConfig> => ({
  deviceId: device.path,
  uniqueId: uniqueIdOf(device.path),
  currentProfileIndex: 1,
  fwVersion: '',
  dongleVersion: '',
  device,
  state: {
    chargeState: 0,
    batteryLevel: 0,
    macroRecordState: 0,
    recordKey: 0,
    l3Raw: false,
    r3Raw: false,
  },
  profile1: {},
  profile2: {},
  profile3: {},
  profile4: {},
  profileShift: {},
  profileLight: {},
});

/**
 * The records that drivers fill while they read their controllers. The store gets a copy of a record once it is read.
 */
class ControllerRegistry {
  readonly #records = new Map<string, DeviceRecord>();

  /** Adds a record for the device. If it already has one, that is returned, and the configuration ignored. */
  initialConfig(device: Device, config: DeviceConfig | UnrecognizedDevice): DeviceRecord {
    const existing = this.#records.get(device.path);
    if (existing) return existing;
    const record = Object.assign(config, newRecord(device)) as DeviceRecord;
    this.#records.set(device.path, record);
    return record;
  }

  /** Slot 5 is the Shift layer, as controllers number it. */
  setProfile(device: Device, index: Slot | 5, profile: object): void {
    const record = this.initialConfig(device, deviceModels.getConfig(device));
    Object.assign(record, { [profileKey(index === 5 ? 'Shift' : index)]: profile });
  }

  getProfile({ path }: Device, index: Slot): object | null {
    return profileOf(this.#records.get(path), index) ?? null;
  }

  setProfileIndex({ path }: Device, index: ProfileSlot): void {
    const record = this.#records.get(path);
    if (record) record.currentProfileIndex = index;
  }

  /** Stores the versions and the model's firmware package. That is an update if it is newer than `comparedVersion`. */
  setFwVersion(
    device: Device,
    { deviceTypeId, ...versions }: { fwVersion: string; dongleVersion: string; deviceTypeId?: TypeId },
    comparedVersion = versions.fwVersion,
  ): void {
    const record = this.#records.get(device.path);
    const compared = { ...versions, fwVersion: comparedVersion, deviceTypeId };
    const dfuPackageInfo = deviceModels.getDfuPackage(device, compared);
    if (record) Object.assign(record, { ...versions, dfuPackageInfo });
  }

  /** The device's record. Before it has one, what the catalogue says about its model. */
  getController(device: Device): Partial<DeviceRecord> {
    return this.#records.get(device.path) ?? deviceModels.getConfig(device);
  }

  getControllerByDeviceId(deviceId: string): Partial<DeviceRecord> {
    return this.#records.get(deviceId) ?? {};
  }

  removeController(path: string): void {
    this.#records.delete(path);
  }
}

export const controllerRegistry = new ControllerRegistry();

deviceEventEmitter.on('deviceRemoved', (path) => controllerRegistry.removeController(path));
