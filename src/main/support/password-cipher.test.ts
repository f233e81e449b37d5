import { expect, it } from 'vitest';
import { decryptWithPassword, encryptWithPassword } from './password-cipher.ts';

it.each([
  ['', '2d60a0b068593e7c8dfa6012144307f6'],
  ['[1,2,3]', '02622acda01c328f1b605812a2372ac3'],
])('can decrypt the texts that players already have: "%s"', (text, encrypted) => {
  expect(encryptWithPassword(text, 'QRV7395')).toBe(encrypted);
  expect(decryptWithPassword(encrypted, 'QRV7395')).toBe(text);
  expect(() => decryptWithPassword(encrypted, 'another')).toThrow();
});
