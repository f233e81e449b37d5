/** A controller only takes packages for the keys and the chip that it was made with. */
export const keyTypes = ['Key', 'No_Key', 'YQ', 'HV'];
export const chips = ['695', 'AD160', 'AC632N', 'JL703N'];

const probes: Readonly<Record<string, string>> = { No_Key: 'QX_No_Key', YQ: 'YQ', HV: 'HV' };

function probeName(keyType: string, chip: string): string {
  if (chip === 'AD160' || chip === 'AC632N') return chip;
  if (chip === 'JL703N') return keyType === 'No_Key' ? 'JL703N_No_Key' : 'JL703N_Key';
  return probes[keyType] ?? 'QX_Key';
}

/** A package that only finds out which model a drive is. */
export const probePath = (keyType: string, chip: string): string =>
  `packages/${probeName(keyType, chip)}.ufw`;

/** The same package for controllers without the usual key. Some packages serve all. */
export const withoutKey = (path: string): string => path.replace(/(?<!_No)_Key(?=[^\\/]*$)/, '_No_Key');
