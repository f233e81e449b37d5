import { createCipheriv, createDecipheriv, createHash } from 'node:crypto';

type CipherArguments = [algorithm: string, key: Buffer, iv: Buffer];

/**
 * Derives the key and the initialisation vector as `openssl enc -md md5 -nosalt` does. It can't be changed, as players
 * have texts and files that are encrypted in this way.
 */
function cipherArguments(password: string): CipherArguments {
  const nextDigest = (digest: Buffer): Buffer => createHash('md5').update(digest).update(password).digest();
  const first = nextDigest(Buffer.alloc(0));
  const second = nextDigest(first);
  const iv = nextDigest(second);
  return ['aes-256-cbc', Buffer.concat([first, second]), iv];
}

/** Returns the encrypted text in hexadecimal digits. */
export function encryptWithPassword(text: string, password: string): string {
  const cipher = createCipheriv(...cipherArguments(password));
  return cipher.update(text, 'utf8', 'hex') + cipher.final('hex');
}

/** Throws if the password is wrong or the text is damaged. */
export function decryptWithPassword(hexText: string, password: string): string {
  const decipher = createDecipheriv(...cipherArguments(password));
  return decipher.update(hexText, 'hex', 'utf8') + decipher.final('utf8');
}
