import { parse, stringify } from 'devalue';

/** What structuredClone copies arrives whole, and what it refuses fails at the sender, as in Electron. */
export const encode = (value: unknown): string => stringify(structuredClone(value));
export const decode = (text: string): unknown => parse(text);
