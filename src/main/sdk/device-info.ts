export interface DeviceInfo {
  /** The firmware's version in two bytes, which each model writes as text in its own way. */
  firmware: readonly [number, number];
  isCharging: boolean;
  /** In percent. */
  battery: number;
  edition: number;
  /** The controller's hardware address, which is the same at every USB port. */
  mac: string;
}

/** Returns the bytes as hexadecimal digits. Undefined becomes an empty text. */
export const hex = (bytes: Iterable<number> = []): string => Buffer.from([...bytes]).toString('hex');

/** Older controllers report this number in place of the battery level while they charge. */
const CHARGING_WITHOUT_LEVEL = 255;
/** Newer controllers set this bit of the battery level while they charge. */
const CHARGING_BIT = 128;

/** Parses the answer of `GetDeviceInfo`. `hasLevelWhileCharging` is true for newer controllers. */
export function parseDeviceInfo(record: Uint8Array, hasLevelWhileCharging = false): DeviceInfo {
  // The record begins with the model's number, which isn't needed here.
  const [, major = 0, minor = 0] = record;
  const mac = hex(record.subarray(3, 9));
  const [batteryByte = 0, edition = 0] = record.subarray(9);
  const isCharging = hasLevelWhileCharging
    ? (batteryByte & CHARGING_BIT) !== 0
    : batteryByte === CHARGING_WITHOUT_LEVEL;
  const level = hasLevelWhileCharging ? batteryByte & ~CHARGING_BIT : batteryByte;
  return {
    firmware: [major, minor],
    isCharging,
    // Older controllers report a level of 255 while they charge, which is shown as full.
    battery: Math.min(level, 100),
    edition,
    mac,
  };
}
