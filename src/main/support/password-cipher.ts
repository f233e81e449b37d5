import { createCipheriv, createDecipheriv, createHash } from 'node:crypto';

type CipherArguments = [algorithm: string, key: Buffer, iv: Buffer];

/**
 * Derives the key from the password like `openssl enc -md md5 -nosalt`. This method can't change, as players have files
 * that are encrypted with such keys.
 */
function cipherArguments(password: string): CipherArguments {
  const deriveNext = (part: Buffer): Buffer => createHash('md5').update(part).update(password).digest();
  const firstHalfOfKey = deriveNext(Buffer.alloc(0));
  const secondHalfOfKey = deriveNext(firstHalfOfKey);
  const iv = deriveNext(secondHalfOfKey);
  return ['aes-256-cbc', Buffer.concat([firstHalfOfKey, secondHalfOfKey]), iv];
}

/** Encrypts a text. The result consists of hexadecimal digits. */
export function encryptWithPassword(text: string, password: string): string {
  const cipher = createCipheriv(...cipherArguments(password));
  return cipher.update(text, 'utf8', 'hex') + cipher.final('hex');
}

/** Decrypts the result of `encryptWithPassword`. Throws if the password is wrong or the text is damaged. */
export function decryptWithPassword(hexText: string, password: string): string {
  const decipher = createDecipheriv(...cipherArguments(password));
  return decipher.update(hexText, 'hex', 'utf8') + decipher.final('utf8');
}
