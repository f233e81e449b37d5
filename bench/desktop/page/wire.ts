import { parse, stringify } from 'devalue';

/** Converts a message into text. As in Electron, all that can be cloned arrives unchanged, and anything else throws. */
export const encode = (value: unknown): string => stringify(structuredClone(value));
export const decode = (text: string): unknown => parse(text);
