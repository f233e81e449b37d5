import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { extname, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { extractAll, listPackage } from '@electron/asar';
import { expect, it, onTestFinished } from 'vitest';
import { findBinaries } from '../tools/release/find-binaries.ts';
import { makeRelease } from '../tools/release/make-release.ts';
import { missingLibraries } from '../tools/release/needed-libraries.ts';
import { waitForDevices } from './support/controllers.ts';
import { DataFolder, startProgram } from './support/program.ts';

it('installs everything that the program needs on a player’s PC, with the native packages for 32-bit Windows', async () => {
  // Outside the project: there, Node would find packages that the release lacks.
  const folder = mkdtempSync(join(tmpdir(), 'velkora-release-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const { resources } = await makeRelease(folder, false);
  expect(findBinaries(resources)).toMatchObject({
    koffi: expect.stringContaining('win32-ia32'),
    'node-hid': expect.stringContaining('win32-ia32'),
  });
  const licences = readFileSync(join(resources, 'licences.txt'), 'utf8');
  // The licences of packages for the page, the main side and a font, and that of code inside a native package.
  const holders = ['Yuxi (Evan) You', 'Loopline Systems', 'The Poppins Project', 'Signal 11 Software'];
  expect(holders.filter((name) => !licences.includes(name))).toEqual([]);
  // Native packages can need libraries of their compiler that not every PC has.
  expect(missingLibraries(resources)).toEqual([]);
  const files = listPackage(join(resources, 'app.asar'), { isPack: false });
  const used = ['', '.cjs', '.js', '.json', '.md', '.node', '.txt'];
  expect(files.filter((file) => file.includes('node_modules') && !used.includes(extname(file)))).toEqual([]);
  const program = join(folder, 'program');
  extractAll(join(resources, 'app.asar'), program);
  // The program loads the first file, and the worker scripts that flash firmware load the second. Both must be
  // complete: loading them fails only because there is no binary for this machine.
  const unpacked = join(resources, 'app.asar.unpacked');
  for (const file of [
    join(program, 'node_modules/koffi/index.js'),
    join(unpacked, 'node_modules/koffi/index.cjs'),
  ])
    await expect(import(pathToFileURL(file).href)).rejects.toThrow('native Koffi module');
  const running = await startProgram(new DataFolder(), ['--program', program, '--controllers', 'V6']);
  await waitForDevices(running, 1);
  // The test installs packages and packs the program, which takes long on a busy machine.
}, 300_000);
