import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { isFor32BitWindows } from '../programs/windows-file.ts';
import { inProject, manifest } from '../project.ts';

/** Returns the packages that can contain a native package's binary: itself, or a dependency for each platform. */
function packagesWithBinaries(name: string): string[] {
  const manifestFile = inProject('node_modules', name, 'package.json');
  const { optionalDependencies = {} } = JSON.parse(readFileSync(manifestFile, 'utf8')) as {
    optionalDependencies?: Record<string, string>;
  };
  return [name, ...Object.keys(optionalDependencies)];
}

/** Finds the 32-bit Windows binary of each native package in the `resources` of a release. Throws if one is missing. */
export function findBinaries(resources: string): Record<string, string> {
  const modulesFolder = join(resources, 'app.asar.unpacked/node_modules');
  const filesOf = (packageName: string): string[] => {
    const folder = join(modulesFolder, packageName);
    // Packages with binaries for other platforms aren't installed.
    if (!existsSync(folder)) return [];
    const files = readdirSync(folder, { recursive: true, encoding: 'utf8' });
    return files.map((file) => join(packageName, file));
  };
  const binaries: Record<string, string> = {};
  const nativePackages = Object.keys(manifest.dependencies);
  for (const name of nativePackages) {
    // Some native packages keep their binaries in other packages.
    const files = packagesWithBinaries(name).flatMap(filesOf);
    const binary = files.find(
      (file) => file.endsWith('.node') && isFor32BitWindows(join(modulesFolder, file)),
    );
    if (!binary) throw new Error(`The release has no 32-bit Windows binary of ${name}.`);
    binaries[name] = binary;
  }
  return binaries;
}
