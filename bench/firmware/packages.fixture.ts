import { createHash } from 'node:crypto';
import { basename } from 'node:path';

const namesRead = new Set<string>();

const digestOf = (content: string): string => createHash('md5').update(content).digest('hex');

/**
 * Stands in for reading a file with firmware. The content of a package is its own name. `digests.json` has the digests
 * of all packages that have been read so far.
 */
export function readPackage(file: string): Buffer {
  const name = basename(file);
  if (name !== 'digests.json') {
    namesRead.add(name);
    return Buffer.from(name);
  }
  const digests = [...namesRead].map((packageName) => [`packages/${packageName}`, digestOf(packageName)]);
  return Buffer.from(JSON.stringify(Object.fromEntries(digests)));
}
