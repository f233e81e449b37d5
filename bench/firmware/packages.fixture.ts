import { createHash } from 'node:crypto';
import { basename } from 'node:path';

/** What has been read. */
const names = new Set<string>();

/** Each package holds its own name, and none is damaged. */
export function readPackage(file: string): Buffer {
  const name = basename(file);
  if (name !== 'digests.json') {
    names.add(name);
    return Buffer.from(name);
  }
  const digests = [...names].map((one) => [`packages/${one}`, createHash('md5').update(one).digest('hex')]);
  return Buffer.from(JSON.stringify(Object.fromEntries(digests)));
}
