import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { appFolder, inProject } from '../project.ts';

interface Package {
  name: string;
  version: string;
  license: string;
}

const readText = (...path: string[]): string => readFileSync(join(...path), 'utf8');

/** Returns the folders of the packages that were bundled into the program. The build has listed their names. */
function foldersOfBundledPackages(): string[] {
  const packageLists = readdirSync(appFolder).filter((file) => file.endsWith('.packages.json'));
  const names = packageLists.flatMap((file) => JSON.parse(readText(appFolder, file)) as string[]);
  return names.map((name) => inProject('node_modules', name));
}

function foldersOfNativePackages(): string[] {
  const folder = inProject('dist/windows');
  const { packages } = JSON.parse(readText(folder, 'node_modules/.package-lock.json')) as {
    packages: object;
  };
  return Object.keys(packages).map((path) => join(folder, path));
}

const licenceFile = /(^|[\\/])(licen[cs]e|copying|notice)[^\\/]*$/i;

/** Returns all licence texts of a package. Its inner folders can hold the code of others, with further licences. */
function licenceOf(folder: string): string {
  const { name, version, license } = JSON.parse(readText(folder, 'package.json')) as Package;
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' });
  const licenceFiles = files.filter((file) => licenceFile.test(file)).sort();
  const texts = new Set(licenceFiles.map((file) => readText(folder, file).trim()));
  return [`${name} ${version}: ${license}`, ...texts].join('\n\n');
}

/** Returns the licences of all packages in a release, except for Electron, which has its own licence files. */
export function licences(): string {
  // A set, since several bundles can contain the same package.
  const folders = new Set([...foldersOfBundledPackages(), ...foldersOfNativePackages()]);
  const separator = `\n\n${'-'.repeat(80)}\n\n`;
  return Array.from(folders, licenceOf).sort().join(separator);
}
