/** The keys that can't play macros. All controllers have them. */
const simpleKeys = 'Up Under Left Right L1 R1 L3 R3 CRO CIR SQU TRI PS Sel Sta Camera'.split(' ');
/** Function keys can play macros. All controllers have these two. */
const commonFunctionKeys = ['FL1', 'FR1'];
const triggers = ['L2', 'R2'];
/** The keys that have the same codes in all families: 1 for the first key, and so on. */
const commonKeys = [...simpleKeys, ...commonFunctionKeys, ...triggers];
/** The code of the first function key that only some families have. */
const FIRST_EXTRA_CODE = 31;

/** An image has first the simple keys, then the function keys, and then the triggers. */
const SIMPLE_KEYS_AT = 64;
const SIMPLE_KEY_LENGTH = 7;
const FUNCTION_KEYS_AT = SIMPLE_KEYS_AT + simpleKeys.length * SIMPLE_KEY_LENGTH;
/** Where the bytes of a simple key or a function key have the mapping. */
const MAPPING_AT = 2;
/** A trigger has this many bytes from its mapping on. How many it has before the mapping depends on the family. */
const LENGTH_FROM_TRIGGER_MAPPING_ON = 21;

/** How the images of a family store the keys. */
export interface KeyLayout {
  /** The function keys in the order of their codes. The first ones are FL1 and FR1, which all families have. */
  functionKeys: readonly string[];
  functionKeyLength: number;
  /** Where the bytes of a trigger have the mapping. */
  triggerMappingAt: number;
}

/** The function keys that not all families have. In `functionKeys`, they come last. */
const extraFunctionKeys = ({ functionKeys }: KeyLayout): readonly string[] =>
  functionKeys.slice(commonFunctionKeys.length);

/** The number of a key in images and commands. Undefined if the key has none, and so can't be mapped. */
export function codeOf(key: string, layout: KeyLayout): number | undefined {
  const extraIndex = extraFunctionKeys(layout).indexOf(key);
  if (extraIndex >= 0) return FIRST_EXTRA_CODE + extraIndex;
  const commonIndex = commonKeys.indexOf(key);
  return commonIndex >= 0 ? commonIndex + 1 : undefined;
}

/** The key with this number in images and commands. */
export const keyOf = (code: number, layout: KeyLayout): string | undefined =>
  commonKeys[code - 1] ?? extraFunctionKeys(layout)[code - FIRST_EXTRA_CODE];

const simpleKeyPosition = (key: string): number =>
  SIMPLE_KEYS_AT + simpleKeys.indexOf(key) * SIMPLE_KEY_LENGTH;

/** Where an image has the settings of a function key, such as its macro. */
export const functionKeyPosition = (key: string, { functionKeys, functionKeyLength }: KeyLayout): number =>
  FUNCTION_KEYS_AT + functionKeys.indexOf(key) * functionKeyLength;

/** Where an image has the settings of a trigger. They follow those of all function keys. */
function triggerPosition(key: string, layout: KeyLayout): number {
  const { functionKeys, functionKeyLength, triggerMappingAt } = layout;
  const triggersAt = FUNCTION_KEYS_AT + functionKeys.length * functionKeyLength;
  const triggerLength = triggerMappingAt + LENGTH_FROM_TRIGGER_MAPPING_ON;
  return triggersAt + triggers.indexOf(key) * triggerLength;
}

/** Where an image has the mapping of a key. Throws for keys that can't be mapped. */
export function mappingPosition(key: string, layout: KeyLayout): number {
  if (simpleKeys.includes(key)) return simpleKeyPosition(key) + MAPPING_AT;
  if (layout.functionKeys.includes(key)) return functionKeyPosition(key, layout) + MAPPING_AT;
  if (triggers.includes(key)) return triggerPosition(key, layout) + layout.triggerMappingAt;
  throw new Error(`${key} can't be mapped`);
}
