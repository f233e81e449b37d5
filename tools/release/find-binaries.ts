import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { isFor32BitWindows } from '../programs/windows-file.ts';
import { inProject, manifest } from '../project.ts';

/**
 * Finds the 32-bit Windows binary of each native package in a release. It's in the package itself, or in one of its
 * optional dependencies, which hold the binaries for single platforms.
 */
export function findBinaries(resources: string): Record<string, string> {
  const modulesFolder = join(resources, 'app.asar.unpacked/node_modules');
  const filesOf = (packageName: string): string[] => {
    const folder = join(modulesFolder, packageName);
    if (!existsSync(folder)) return [];
    return readdirSync(folder, { recursive: true }).map((file) => join(packageName, String(file)));
  };
  const isBinary = (file: string): boolean =>
    file.endsWith('.node') && isFor32BitWindows(join(modulesFolder, file));
  const binaryOf = (name: string): string => {
    const { optionalDependencies = {} } = JSON.parse(
      readFileSync(inProject('node_modules', name, 'package.json'), 'utf8'),
    ) as { optionalDependencies?: Record<string, string> };
    const binary = [name, ...Object.keys(optionalDependencies)].flatMap(filesOf).find(isBinary);
    if (!binary) throw new Error(`The release has no 32-bit Windows binary of ${name}.`);
    return binary;
  };
  return Object.fromEntries(Object.keys(manifest.dependencies).map((name) => [name, binaryOf(name)]));
}
