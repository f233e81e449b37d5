import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { appFolder, inProject } from '../project.ts';

interface Package {
  name: string;
  version: string;
  license: string;
}

const read = (...path: string[]): string => readFileSync(join(...path), 'utf8');

/** The folders of the packages that were bundled into the program's files. */
const bundledPackages = (): string[] =>
  readdirSync(appFolder)
    .filter((file) => file.endsWith('.packages.json'))
    .flatMap((file) => JSON.parse(read(appFolder, file)) as string[])
    .map((name) => inProject('node_modules', name));

/** The folders of the native packages, which are installed beside the program's files. */
function nativePackages(): string[] {
  const folder = inProject('dist/windows');
  const { packages } = JSON.parse(read(folder, 'node_modules/.package-lock.json')) as { packages: object };
  return Object.keys(packages).map((path) => join(folder, path));
}

/** All licence texts of a package, also from its inner folders: they can hold the code of others. */
function licenceOf(folder: string): string {
  const { name, version, license } = JSON.parse(read(folder, 'package.json')) as Package;
  const texts = readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => /(^|[\\/])(licen[cs]e|copying|notice)[^\\/]*$/i.test(file))
    .sort()
    .map((file) => read(folder, file).trim());
  return [`${name} ${version}: ${license}`, ...new Set(texts)].join('\n\n');
}

/** The licences of all packages in a release. Electron isn't among them: it has its own licence files. */
export function licences(): string {
  const folders = [...new Set([...bundledPackages(), ...nativePackages()])];
  return folders
    .map(licenceOf)
    .sort()
    .join(`\n\n${'-'.repeat(80)}\n\n`);
}
