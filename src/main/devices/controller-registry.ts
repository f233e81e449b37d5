import type { DeviceConfig, DeviceRecord } from '#common/records/device.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import { profileKey, profileOf } from '#common/store/devices.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { deviceModels, type UnrecognizedDevice } from './catalogue/device-models.ts';
import type { TypeId } from './catalogue/mode-lookup.ts';

type Device = DeviceRecord['device'] & { deviceTypeId?: TypeId; deviceTypeThemeId?: TypeId; type?: TypeId };
/** Controllers count the Shift layer as their fifth slot. */
type Slot = ProfileSlot | 'Light' | 5;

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

/** The connected controllers, each with the record that its driver fills. */
class ControllerRegistry {
  #records: DeviceRecord[] = [];

  /** A known device keeps its record, whatever the configuration says. */
  initialConfig(device: Device, config: DeviceConfig | UnrecognizedDevice): DeviceRecord {
    const known = this.#find(device);
    if (known) return known;
    const record = Object.assign(config, newRecord(device)) as DeviceRecord;
    this.#records.push(record);
    return record;
  }

  setProfile(device: Device, index: Slot, profile: object): void {
    const record = this.initialConfig(device, deviceModels.getConfig(device));
    Object.assign(record, { [profileKey(index === 5 ? 'Shift' : index)]: profile });
  }

  getProfile(device: Device, index: ProfileSlot | 'Light'): object | null {
    const record = this.#find(device);
    return (record && profileOf(record, index)) ?? null;
  }

  removeController(path: string): void {
    this.#records = this.#records.filter(({ device }) => device.path !== path);
  }

  setProfileIndex(device: Device, index: ProfileSlot): void {
    const record = this.#find(device);
    if (record) record.currentProfileIndex = index;
  }

  setFwVersion(
    device: Device,
    versions: { fwVersion: string; dongleVersion: string; deviceTypeId?: TypeId },
  ): void {
    const record = this.#find(device);
    if (!record) return;
    record.dfuPackageInfo = deviceModels.getDfuPackage(device, versions);
    record.fwVersion = versions.fwVersion;
    record.dongleVersion = versions.dongleVersion;
  }

  /** Until a device is registered, what the catalogue says about it. */
  getController(device: Device): Partial<DeviceRecord> {
    return this.#byId(device.path) ?? deviceModels.getConfig(device);
  }

  getControllerByDeviceId(deviceId: string): Partial<DeviceRecord> {
    return this.#byId(deviceId) ?? {};
  }

  #find({ path }: Device): DeviceRecord | undefined {
    return this.#records.find(({ device }) => device.path === path);
  }

  #byId(deviceId: string): DeviceRecord | undefined {
    return this.#records.find((record) => record.deviceId === deviceId);
  }
}

export const controllerRegistry = new ControllerRegistry();

deviceEventEmitter.on('deviceRemoved', (path) => controllerRegistry.removeController(path));
