import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { isAbsolute } from 'node:path';
import type { FirmwarePackage } from '#common/records/device.ts';
import { getDfuPath } from '../../support/dfu-path.ts';
import { withoutKey } from '../catalogue/package-variants.ts';

type PackageFile = Pick<FirmwarePackage, 'Path'>;

/** By their paths, of all packages that the release was made with. */
const readDigests = async (): Promise<Partial<Record<string, string>>> =>
  JSON.parse(await readFile(getDfuPath('digests.json'), 'utf8')) as Record<string, string>;

/**
 * Where the file of a package lies. Rejects when it is missing, empty, or not as it came with the program: no
 * controller must take half of one, or another one's.
 */
export async function packageFile({ Path }: PackageFile): Promise<string> {
  const isPicked = isAbsolute(Path);
  const file = isPicked ? Path : getDfuPath(Path);
  const bytes = await readFile(file);
  if (!bytes.length) throw new Error(`${file} is empty`);
  if (!isPicked && (await readDigests())[Path] !== createHash('md5').update(bytes).digest('hex'))
    throw new Error(`${file} is damaged, or not of this release`);
  return file;
}

/**
 * Rejects unless the package can be brought. A controller only tells which keys it was made with when there is no way
 * back, so the file for the others must be there, too.
 */
export async function checkPackage(firmware: PackageFile | null): Promise<void> {
  if (!firmware) throw new Error('There is no package');
  await packageFile(firmware);
  const { Path } = firmware;
  if (!isAbsolute(Path) && withoutKey(Path) !== Path) await packageFile({ Path: withoutKey(Path) });
}
