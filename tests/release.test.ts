import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { extractAll, listPackage } from '@electron/asar';
import { expect, it, onTestFinished } from 'vitest';
import { findBinaries } from '../tools/release/find-binaries.ts';
import { makeRelease } from '../tools/release/make-release.ts';
import { missingLibraries } from '../tools/release/needed-libraries.ts';
import { loaded } from './support/controllers.ts';
import { DataFolder, startProgram } from './support/program.ts';

it('installs all that the program needs, and the native packages for 32-bit Windows', async () => {
  // Outside the project, whose packages would stand in for missing ones.
  const folder = mkdtempSync(join(tmpdir(), 'velkora-release-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const { resources } = await makeRelease(folder, false);
  expect(findBinaries(resources)).toMatchObject({
    koffi: expect.stringContaining('win32-ia32'),
    'node-hid': expect.stringContaining('win32-ia32'),
  });
  const licences = readFileSync(join(resources, 'licences.txt'), 'utf8');
  // Of the page, the main side, a font, and a native package with another one in it.
  const holders = ['Yuxi (Evan) You', 'Loopline Systems', 'The Poppins Project', 'Signal 11 Software'];
  expect(holders.filter((name) => !licences.includes(name))).toEqual([]);
  // Compilers for Windows bring some that not every PC has.
  expect(missingLibraries(resources)).toEqual([]);
  const files = listPackage(join(resources, 'app.asar'), { isPack: false });
  const used = ['', '.cjs', '.js', '.json', '.md', '.node', '.txt'];
  expect(files.filter((file) => file.includes('node_modules') && !used.includes(extname(file)))).toEqual([]);
  const program = join(folder, 'program');
  extractAll(join(resources, 'app.asar'), program);
  // The program takes the first, scripts that bring firmware the second. Here both only lack this machine's binary.
  const unpacked = join(resources, 'app.asar.unpacked');
  for (const file of [
    join(program, 'node_modules/koffi/index.js'),
    join(unpacked, 'node_modules/koffi/index.cjs'),
  ])
    await expect(import(pathToFileURL(file).href)).rejects.toThrow('native Koffi module');
  const running = await startProgram(new DataFolder(), ['--program', program, '--controllers', 'V6']);
  await loaded(running, 1);
  // It installs and packs, which takes its time on a busy machine.
}, 300_000);
