import { createCipheriv, createDecipheriv, createHash } from 'node:crypto';

type CipherArguments = [algorithm: string, key: Buffer, iv: Buffer];

/** Derived as `openssl enc -md md5 -nosalt` does, which texts that are already around rely on. */
function cipherArguments(password: string): CipherArguments {
  const digest = (before: Buffer): Buffer => createHash('md5').update(before).update(password).digest();
  const first = digest(Buffer.alloc(0));
  const second = digest(first);
  return ['aes-256-cbc', Buffer.concat([first, second]), digest(second)];
}

/** Gives hexadecimal text. */
export function encryptWithPassword(text: string, password: string): string {
  const cipher = createCipheriv(...cipherArguments(password));
  return cipher.update(text, 'utf8', 'hex') + cipher.final('hex');
}

/** Throws when the password is another one or the text is damaged. */
export function decryptWithPassword(hexText: string, password: string): string {
  const decipher = createDecipheriv(...cipherArguments(password));
  return decipher.update(hexText, 'hex', 'utf8') + decipher.final('utf8');
}
