/** Firmware keys and chips. A controller only takes packages for those that it was made with. */
export const keyTypes = ['Key', 'No_Key', 'YQ', 'HV'];
export const chips = ['695', 'AD160', 'AC632N', 'JL703N'];

/** Names of the packages for the chip 695 that find out the model, by key type. */
const probes: Readonly<Record<string, string>> = { No_Key: 'QX_No_Key', YQ: 'YQ', HV: 'HV' };

function probeName(keyType: string, chip: string): string {
  if (chip === 'AD160' || chip === 'AC632N') return chip;
  if (chip === 'JL703N') return keyType === 'No_Key' ? 'JL703N_No_Key' : 'JL703N_Key';
  return probes[keyType] ?? 'QX_Key';
}

/** The path of the package that finds out which model a drive is, and does nothing else. */
export const probePath = (keyType: string, chip: string): string =>
  `packages/${probeName(keyType, chip)}.ufw`;

/** The path of the same package for controllers without the usual firmware key. Some packages serve all of them. */
export const withoutKey = (path: string): string => path.replace(/(?<!_No)_Key(?=[^\\/]*$)/, '_No_Key');
