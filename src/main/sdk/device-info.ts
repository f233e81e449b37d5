/** What the library's device info record says of a controller. */
export interface DeviceInfo {
  firmware: readonly [number, number];
  isCharging: boolean;
  /** In percent. */
  battery: number;
  /** The number of the controller's edition. */
  type: number;
  /** Unique to this controller, whatever port it's plugged into. */
  mac: string;
}

/** Also how most controllers' firmware versions are written. */
export const hex = (bytes: Iterable<number> = []): string => Buffer.from([...bytes]).toString('hex');

/** Older controllers report this in place of the battery level while they charge. */
const CHARGING = 255;
/** Newer controllers set this bit beside the battery level while they charge. */
const CHARGING_BIT = 128;

export function parseDeviceInfo(record: Uint8Array, hasLevelWhileCharging = false): DeviceInfo {
  const [, high = 0, low = 0] = record;
  const mac = hex(record.subarray(3, 9));
  const [battery = 0, type = 0] = record.subarray(9);
  const isCharging = hasLevelWhileCharging ? battery >= CHARGING_BIT : battery === CHARGING;
  const level = hasLevelWhileCharging ? battery % CHARGING_BIT : battery;
  return { firmware: [high, low], isCharging, battery: Math.min(level, 100), type, mac };
}
