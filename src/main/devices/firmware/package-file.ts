import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { isAbsolute } from 'node:path';
import type { FirmwarePackage } from '#common/records/device.ts';
import { getDfuPath } from '../../support/dfu-path.ts';
import { noKeyVariantOf } from '../catalogue/package-variants.ts';

type PackageFile = Pick<FirmwarePackage, 'Path'>;

/** The MD5 digests of the packages that came with this release of the program, by the packages' paths. */
const readDigests = async (): Promise<Partial<Record<string, string>>> =>
  JSON.parse(await readFile(getDfuPath('digests.json'), 'utf8')) as Record<string, string>;

/** True if the player has chosen the file. The program's own packages have relative paths. */
const isChosenFile = (path: string): boolean => isAbsolute(path);

/**
 * The full path of a package's file. Rejects if the file is missing, or isn't the one that came with the program: no
 * controller must get half a package, or that of another model. A file that the player has chosen only has to exist,
 * and not to be empty.
 */
export async function verifiedPackagePath({ Path }: PackageFile): Promise<string> {
  const isChosen = isChosenFile(Path);
  const file = isChosen ? Path : getDfuPath(Path);
  const bytes = await readFile(file);
  if (!bytes.length) throw new Error(`${file} is empty`);
  if (isChosen) return file;
  const expectedDigests = await readDigests();
  const digest = createHash('md5').update(bytes).digest('hex');
  if (digest !== expectedDigests[Path]) throw new Error(`${file} is damaged, or not of this release`);
  return file;
}

/**
 * Rejects if a package or its variant for the key type `No_Key` is missing or damaged. Call before an update begins: a
 * controller only tells its key type when the update can't be cancelled any more.
 */
export async function checkPackage(firmware: PackageFile | null): Promise<void> {
  if (!firmware) throw new Error('There is no package');
  await verifiedPackagePath(firmware);
  if (isChosenFile(firmware.Path)) return;
  const variantPath = noKeyVariantOf(firmware.Path);
  if (variantPath !== firmware.Path) await verifiedPackagePath({ Path: variantPath });
}
