import type { DeviceConfig, DeviceRecord } from '#common/records/device.ts';
import type { ProfileSlot, Slot } from '#common/records/profile.ts';
import { profileKey, profileOf } from '#common/store/devices.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { deviceModels, type UnrecognizedDevice } from './catalogue/device-models.ts';
import type { TypeId } from './catalogue/mode-lookup.ts';

type Device = DeviceRecord['device'] & { deviceTypeId?: TypeId; deviceTypeThemeId?: TypeId; type?: TypeId };

/**
 * The part of a HID path that all interfaces of one controller share. The system spells "Col" in
 * either case.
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

/** What drivers gather about their controllers. The store gets a copy of a record when it is announced. */
class ControllerRegistry {
  readonly #records = new Map<string, DeviceRecord>();

  /** A known device keeps its record, whatever the configuration says. */
  initialConfig(device: Device, config: DeviceConfig | UnrecognizedDevice): DeviceRecord {
    const known = this.#records.get(device.path);
    if (known) return known;
    const record = Object.assign(config, newRecord(device)) as DeviceRecord;
    this.#records.set(device.path, record);
    return record;
  }

  /** Controllers count the Shift layer as their fifth slot. */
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

  /** Until a device is registered, what the catalogue says about it. */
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
