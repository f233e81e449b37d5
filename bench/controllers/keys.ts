/** The keys of all controllers, in the order of their codes, which begin with 1. The image begins with them too. */
const plain = 'Up Under Left Right L1 R1 L3 R3 CRO CIR SQU TRI PS Sel Sta Camera'.split(' ');
const triggers = ['L2', 'R2'];
const common = [...plain, 'FL1', 'FR1', ...triggers];
/** The code of the first function key that not all controllers have. */
const FURTHER = 31;

const KEYS_AT = 64;
const KEY_LENGTH = 7;
const FUNCTION_KEYS_AT = KEYS_AT + plain.length * KEY_LENGTH;
/** How far into a key's part its mapping comes. */
const MAPPING = 2;
const TRIGGER_AFTER_MAPPING = 21;

/** What differs between profile images where it comes to keys. */
export interface KeyLayout {
  /** These can also play macros. */
  functionKeys: readonly string[];
  functionLength: number;
  /** How far into a trigger's part its mapping comes. */
  triggerMapping: number;
}

/** 0 for a key without one. */
export function codeOf(key: string, { functionKeys }: KeyLayout): number {
  const further = functionKeys.indexOf(key) - 2;
  return further < 0 ? common.indexOf(key) + 1 : FURTHER + further;
}

export const keyOf = (code: number, { functionKeys }: KeyLayout): string | undefined =>
  common[code - 1] ?? functionKeys.slice(2)[code - FURTHER];

/** Where a function key's part of the image begins. */
export const functionAt = (key: string, { functionKeys, functionLength }: KeyLayout): number =>
  FUNCTION_KEYS_AT + functionKeys.indexOf(key) * functionLength;

/** Where the image tells whether a key is mapped, and then to which three codes. */
export function mappingAt(key: string, layout: KeyLayout): number {
  const { functionKeys, functionLength, triggerMapping } = layout;
  if (functionKeys.includes(key)) return functionAt(key, layout) + MAPPING;
  if (!triggers.includes(key)) return KEYS_AT + plain.indexOf(key) * KEY_LENGTH + MAPPING;
  const begin = FUNCTION_KEYS_AT + functionKeys.length * functionLength;
  return begin + triggers.indexOf(key) * (triggerMapping + TRIGGER_AFTER_MAPPING) + triggerMapping;
}
