import { createHash } from 'node:crypto';
import { basename } from 'node:path';

/** The names of the packages that have been read. */
const names = new Set<string>();

/** Replaces the reading of firmware packages: each contains its own name, and its digest is correct. */
export function readPackage(file: string): Buffer {
  const name = basename(file);
  if (name !== 'digests.json') {
    names.add(name);
    return Buffer.from(name);
  }
  const digests = [...names].map((packageName) => [
    `packages/${packageName}`,
    createHash('md5').update(packageName).digest('hex'),
  ]);
  return Buffer.from(JSON.stringify(Object.fromEntries(digests)));
}
