import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { isAbsolute } from 'node:path';
import type { FirmwarePackage } from '#common/records/device.ts';
import { getDfuPath } from '../../support/dfu-path.ts';
import { withoutKey } from '../catalogue/package-variants.ts';

type PackageFile = Pick<FirmwarePackage, 'Path'>;

/** Reads the digests of all packages in this release, by path. */
const readDigests = async (): Promise<Partial<Record<string, string>>> =>
  JSON.parse(await readFile(getDfuPath('digests.json'), 'utf8')) as Record<string, string>;

/**
 * Returns the full path of a package's file. Rejects if the file is missing, empty, or differs from the released one:
 * no controller must get half a package, or that of another model. Files that the player has picked aren't compared.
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
 * Rejects if a package or its variant for the other firmware key is missing or damaged. Call before an update begins:
 * a controller only tells its key when the update can't be cancelled any more.
 */
export async function checkPackage(firmware: PackageFile | null): Promise<void> {
  if (!firmware) throw new Error('There is no package');
  await packageFile(firmware);
  const { Path } = firmware;
  if (!isAbsolute(Path) && withoutKey(Path) !== Path) await packageFile({ Path: withoutKey(Path) });
}
