import { parse, stringify } from 'devalue';

/**
 * Converts a value to text. As in Electron, everything that can be cloned arrives complete, and all else throws at the
 * sender.
 */
export const encode = (value: unknown): string => stringify(structuredClone(value));
export const decode = (text: string): unknown => parse(text);
