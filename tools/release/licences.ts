import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { appFolder, inProject } from '../project.ts';

interface Package {
  name: string;
  version: string;
  license: string;
}

const read = (...path: string[]): string => readFileSync(join(...path), 'utf8');

/** Those that became part of the program's own files. */
const bundled = (): string[] =>
  readdirSync(appFolder)
    .filter((file) => file.endsWith('.packages.json'))
    .flatMap((file) => JSON.parse(read(appFolder, file)) as string[])
    .map((name) => inProject('node_modules', name));

/** Those that lie beside them, as they were installed for Windows. */
function native(): string[] {
  const folder = inProject('dist/windows');
  const { packages } = JSON.parse(read(folder, 'node_modules/.package-lock.json')) as { packages: object };
  return Object.keys(packages).map((path) => join(folder, path));
}

/** What a package contains of others has licences of its own, deeper inside. */
function licenceOf(folder: string): string {
  const { name, version, license } = JSON.parse(read(folder, 'package.json')) as Package;
  const texts = readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter((file) => /(^|[\\/])(licen[cs]e|copying|notice)[^\\/]*$/i.test(file))
    .sort()
    .map((file) => read(folder, file).trim());
  return [`${name} ${version}: ${license}`, ...new Set(texts)].join('\n\n');
}

/** The licences of all that a release contains, but for Electron, which brings its own. */
export function licences(): string {
  const folders = [...new Set([...bundled(), ...native()])];
  return folders
    .map(licenceOf)
    .sort()
    .join(`\n\n${'-'.repeat(80)}\n\n`);
}
