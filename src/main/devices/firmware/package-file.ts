import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { isAbsolute } from 'node:path';
import type { FirmwarePackage } from '#common/records/device.ts';
import { getDfuPath } from '../../support/dfu-path.ts';

type PackageFile = Pick<FirmwarePackage, 'Path' | 'MD5' | 'ManualPackagePath'>;

/** Where the file of a package lies. Rejects when it is missing or damaged: no controller must take half of one. */
export async function packageFile({ Path, MD5, ManualPackagePath }: PackageFile): Promise<string> {
  const file = isAbsolute(Path) ? Path : getDfuPath(Path);
  const digest = createHash('md5')
    .update(await readFile(file))
    .digest('hex');
  if (MD5 && !ManualPackagePath && digest !== MD5) throw new Error(`${file} is damaged`);
  return file;
}
