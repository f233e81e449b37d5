import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { isAbsolute } from 'node:path';
import type { FirmwarePackage } from '#common/records/device.ts';
import { getDfuPath } from '../../support/dfu-path.ts';
import { withoutKey } from '../catalogue/package-variants.ts';

type PackageFile = Pick<FirmwarePackage, 'Path' | 'MD5' | 'ManualPackagePath'>;

/**
 * Where the file of a package lies. Rejects when it is missing, empty, or another one than the catalogue names: no
 * controller must take half of one.
 */
export async function packageFile({ Path, MD5, ManualPackagePath }: PackageFile): Promise<string> {
  const file = isAbsolute(Path) ? Path : getDfuPath(Path);
  const bytes = await readFile(file);
  if (!bytes.length) throw new Error(`${file} is empty`);
  const digest = createHash('md5').update(bytes).digest('hex');
  if (MD5 && !ManualPackagePath && digest !== MD5) throw new Error(`${file} is damaged`);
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
