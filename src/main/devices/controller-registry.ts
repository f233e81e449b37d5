import type { DeviceConfig, DeviceRecord } from '#common/records/device.ts';
import type { ProfileSlot, Slot } from '#common/records/profile.ts';
import { profileFieldName, profileInSlot } from '#common/store/devices.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { deviceModels, type UnrecognizedDevice } from './catalogue/device-models.ts';
import type { TypeId } from './catalogue/mode-lookup.ts';

interface DeviceTypes {
  deviceTypeId?: TypeId;
  deviceTypeThemeId?: TypeId;
  /** The `Type` of the firmware package that the device needs, if its model has several. */
  type?: TypeId;
}
type Device = DeviceRecord['device'] & DeviceTypes;

/**
 * The part of a HID path that all interfaces of one controller share: `2f5a1b3c` in both examples below. Undefined if
 * the path has none.
 */
export function uniqueIdOf(path: string): string | undefined {
  // `\\?\hid#vid_7a1e&pid_101d&mi_02&col01#7&2f5a1b3c&0&0000#{4d1e55b2}`. "col" can also be in upper case.
  const partAfterCol = /col.*&([a-z\d]{5,15})&/is.exec(path)?.[1];
  // `\\?\hid#vid_7a1e&pid_101d&mi_02#7&2f5a1b3c&0&0000#{4d1e55b2}`
  const [, , , partAfterThirdAmpersand] = path.split('&');
  return partAfterCol ?? partAfterThirdAmpersand;
}

/**
 * The part of a new device record that doesn't come from the catalogue. The driver sets the versions, the state and the
 * profiles when it reads the device.
 */
const initialFieldsFor = (device: Device): Omit<DeviceRecord, keyof DeviceConfig> => ({
  deviceId: device.path,
  // Unlike the path, this id is the same for all interfaces of the controller.
  uniqueId: uniqueIdOf(device.path),
  currentProfileIndex: 1,
  fwVersion: '',
  dongleVersion: '',
  device,
  state: {
    chargeState: 0,
    batteryLevel: 0,
    macroRecordState: 0,
    // The key for which a macro is being recorded. 0 if there is none.
    recordKey: 0,
    // True while the left or the right stick reports raw positions, which aren't limited to a circle.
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

/** The number that controllers have for the Shift layer, which comes after the four profiles. */
const SHIFT_LAYER = 5;

interface Versions {
  fwVersion: string;
  dongleVersion: string;
  deviceTypeId?: TypeId;
}

/**
 * The device records that drivers fill while they read their controllers. When a record is complete, its driver passes
 * it on to the store.
 */
class ControllerRegistry {
  /** The device records by their devices' paths. */
  readonly #records = new Map<string, DeviceRecord>();

  /** Returns the device's record. If there is none yet, creates it without profiles. */
  initialConfig(device: Device, modelData: DeviceConfig | UnrecognizedDevice): DeviceRecord {
    const existingRecord = this.#records.get(device.path);
    if (existingRecord) return existingRecord;
    // Devices that the catalogue lacks are never loaded, so `modelData` is complete here.
    const record = { ...modelData, ...initialFieldsFor(device) } as DeviceRecord;
    this.#records.set(device.path, record);
    return record;
  }

  /** Stores the profile of a slot in the device's record, which is created if there is none yet. */
  setProfile(device: Device, index: Slot | typeof SHIFT_LAYER, profile: object): void {
    const record = this.initialConfig(device, deviceModels.getConfig(device));
    const slot = index === SHIFT_LAYER ? 'Shift' : index;
    Object.assign(record, { [profileFieldName(slot)]: profile });
  }

  /** The profile of a slot. Null if the device has no record. */
  getProfile({ path }: Device, index: Slot): object | null {
    return profileInSlot(this.#records.get(path), index) ?? null;
  }

  /** Notes in the device's record which slot is open. */
  setProfileIndex({ path }: Device, index: ProfileSlot): void {
    const record = this.#records.get(path);
    if (record) record.currentProfileIndex = index;
  }

  /**
   * Stores a device's versions, and the firmware package that it can get. Does nothing if the device has no record. For
   * models whose `fwVersion` is only for display, `comparedVersion` tells whether there is an update.
   */
  setFwVersion(
    device: Device,
    { fwVersion, dongleVersion, deviceTypeId }: Versions,
    comparedVersion = fwVersion,
  ): void {
    const record = this.#records.get(device.path);
    if (!record) return;
    const installed = { fwVersion: comparedVersion, dongleVersion, deviceTypeId };
    const dfuPackageInfo = deviceModels.getDfuPackage(device, installed);
    Object.assign(record, { fwVersion, dongleVersion, dfuPackageInfo });
  }

  /** The device's record. As long as there is none, the catalogue's data on the model. */
  getController(device: Device): Partial<DeviceRecord> {
    return this.#records.get(device.path) ?? deviceModels.getConfig(device);
  }

  /** The record of the device with this id. An empty object if there is none. */
  getControllerByDeviceId(deviceId: string): Partial<DeviceRecord> {
    return this.#records.get(deviceId) ?? {};
  }

  removeController(path: string): void {
    this.#records.delete(path);
  }
}

export const controllerRegistry = new ControllerRegistry();

deviceEventEmitter.on('deviceRemoved', (path) => controllerRegistry.removeController(path));
