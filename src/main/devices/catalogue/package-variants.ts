/**
 * The key types of controllers. They have nothing to do with the keys that players press: like the chip, the key type
 * decides which firmware a controller accepts.
 */
export const keyTypes = ['Key', 'No_Key', 'YQ', 'HV'];
/** The chips that controllers are made with. */
export const chips = ['695', 'AD160', 'AC632N', 'JL703N'];

/**
 * A probe package lets the native library ask a drive for its model. These are the names for the chip 695, by key type.
 */
const probeNames: Readonly<Record<string, string>> = { No_Key: 'QX_No_Key', YQ: 'YQ', HV: 'HV' };
const DEFAULT_PROBE_NAME = 'QX_Key';

/** The file name of the probe package for this key type and chip, without its extension. */
function probeName(keyType: string, chip: string): string {
  const fitsAllKeyTypes = chip === 'AD160' || chip === 'AC632N';
  if (fitsAllKeyTypes) return chip;
  if (chip === 'JL703N') return keyType === 'No_Key' ? 'JL703N_No_Key' : 'JL703N_Key';
  return probeNames[keyType] ?? DEFAULT_PROBE_NAME;
}

/**
 * The path of a probe package, which contains no firmware. With it, the native library can ask a drive of this key type
 * and chip which model it is.
 */
export const probePackagePath = (keyType: string, chip: string): string =>
  `packages/${probeName(keyType, chip)}.ufw`;

/**
 * The path of a package's variant for controllers of the key type `No_Key`: for `V6_Key.ufw`, that is `V6_No_Key.ufw`.
 * Returns the same path if the package has no variants.
 */
export const noKeyVariantOf = (path: string): string => path.replace(/(?<!_No)_Key(?=[^\\/]*$)/, '_No_Key');
