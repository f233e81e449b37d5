/** What the library tells of a controller. */
export interface DeviceInfo {
  firmware: readonly [number, number];
  isCharging: boolean;
  /** 0 to 100 */
  battery: number;
  /** Of the edition. */
  type: number;
  /** No other controller has it, wherever it is plugged in. */
  mac: string;
}

/** How most controllers' versions are written. */
export const hex = (bytes: Iterable<number> = []): string => Buffer.from([...bytes]).toString('hex');

const CHARGING = 255;
const CHARGING_BIT = 128;

export function deviceInfoIn(record: Uint8Array, hasRichCharging = false): DeviceInfo {
  const [, high = 0, low = 0] = record;
  const mac = hex(record.subarray(3, 9));
  const [battery = 0, type = 0] = record.subarray(9);
  const isCharging = hasRichCharging ? battery >= CHARGING_BIT : battery === CHARGING;
  const level = hasRichCharging ? battery % CHARGING_BIT : battery;
  return { firmware: [high, low], isCharging, battery: Math.min(level, 100), type, mac };
}
