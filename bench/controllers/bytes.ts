/** Two bytes, the high one first: 0x1234 is [0x12, 0x34]. */
export const highByteFirst = (value: number): [high: number, low: number] => [value >> 8, value & 255];

/** Two bytes, the low one first: 0x1234 is [0x34, 0x12]. */
export const lowByteFirst = (value: number): [low: number, high: number] => [value & 255, value >> 8];

export const hexOf = (bytes: Uint8Array): string => Buffer.from(bytes).toString('hex');
