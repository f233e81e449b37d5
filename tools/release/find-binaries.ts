import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { isFor32BitWindows } from '../programs/windows-file.ts';
import { inProject, manifest } from '../project.ts';

/** The binary of each native package, which lies in it or in one of the packages that it names for the platforms. */
export function findBinaries(resources: string): Record<string, string> {
  const modules = join(resources, 'app.asar.unpacked/node_modules');
  const binaryOf = (name: string): string => {
    const { optionalDependencies = {} } = JSON.parse(
      readFileSync(inProject('node_modules', name, 'package.json'), 'utf8'),
    ) as { optionalDependencies?: Record<string, string> };
    const found = [name, ...Object.keys(optionalDependencies)]
      .filter((folder) => existsSync(join(modules, folder)))
      .flatMap((folder) =>
        readdirSync(join(modules, folder), { recursive: true }).map((file) => join(folder, String(file))),
      )
      .find((file) => file.endsWith('.node') && isFor32BitWindows(join(modules, file)));
    if (!found) throw new Error(`The release has no 32-bit Windows binary of ${name}.`);
    return found;
  };
  return Object.fromEntries(Object.keys(manifest.dependencies).map((name) => [name, binaryOf(name)]));
}
