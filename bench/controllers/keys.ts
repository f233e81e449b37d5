/**
 * The keys that all controllers have, in the order of their codes, which begin with 1. Their parts of a profile image
 * have the same order.
 */
const simpleKeys = 'Up Under Left Right L1 R1 L3 R3 CRO CIR SQU TRI PS Sel Sta Camera'.split(' ');
const triggers = ['L2', 'R2'];
const commonKeys = [...simpleKeys, 'FL1', 'FR1', ...triggers];
/** The code of the first function key that only some controllers have. */
const FIRST_FURTHER_CODE = 31;

const KEYS_AT = 64;
const KEY_LENGTH = 7;
const FUNCTION_KEYS_AT = KEYS_AT + simpleKeys.length * KEY_LENGTH;
/** The offset of the mapping within a key's part of the image. */
const MAPPING_OFFSET = 2;
/** The length of a trigger's part from its mapping on. */
const TRIGGER_REST_LENGTH = 21;

/** How the images of profiles differ in their keys. */
export interface KeyLayout {
  /** The keys that can also play macros. */
  functionKeys: readonly string[];
  functionKeyLength: number;
  /** The offset of the mapping within a trigger's part of the image. */
  triggerMappingOffset: number;
}

/** The code of a key. 0 if it has none. */
export function codeOf(key: string, { functionKeys }: KeyLayout): number {
  // The first two function keys are FL1 and FR1, which all controllers have.
  const furtherIndex = functionKeys.indexOf(key) - 2;
  return furtherIndex < 0 ? commonKeys.indexOf(key) + 1 : FIRST_FURTHER_CODE + furtherIndex;
}

export const keyOf = (code: number, { functionKeys }: KeyLayout): string | undefined =>
  commonKeys[code - 1] ?? functionKeys.slice(2)[code - FIRST_FURTHER_CODE];

/** The offset of a function key's part of the image. */
export const functionKeyOffset = (key: string, { functionKeys, functionKeyLength }: KeyLayout): number =>
  FUNCTION_KEYS_AT + functionKeys.indexOf(key) * functionKeyLength;

/**
 * The offset of a key's mapping: one byte that says whether the key is mapped, and the codes of up to three keys that
 * it acts as.
 */
export function mappingOffset(key: string, layout: KeyLayout): number {
  const { functionKeys, functionKeyLength, triggerMappingOffset } = layout;
  if (functionKeys.includes(key)) return functionKeyOffset(key, layout) + MAPPING_OFFSET;
  if (!triggers.includes(key)) return KEYS_AT + simpleKeys.indexOf(key) * KEY_LENGTH + MAPPING_OFFSET;
  const triggersOffset = FUNCTION_KEYS_AT + functionKeys.length * functionKeyLength;
  return (
    triggersOffset +
    triggers.indexOf(key) * (triggerMappingOffset + TRIGGER_REST_LENGTH) +
    triggerMappingOffset
  );
}
