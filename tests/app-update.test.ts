import type {} from '#ui/core/platform.ts';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import { DataFolder, startProgram } from './support/program.ts';

it('tells the player if the program can’t be updated, goes on working, and installs the update as soon as it can', async () => {
  const data = new DataFolder();
  const program = await startProgram(data);
  const { window } = program;
  const dialog = window.getByRole('dialog');
  const check = dialog.getByRole('button', { name: 'Check for updates' });
  const startUpdate = dialog.getByRole('button', { name: /Download and update|Retry/ });
  const installer = join(data.path, 'installer.txt');

  const offer = (release: object): Promise<unknown> =>
    program.control('/desktop/release', { version: '2.0.0', ...release });
  const failures = await window.evaluateHandle(() => {
    const list: string[] = [];
    const keep = (status: string): unknown => status === 'error' && list.push(status);
    globalThis.window.velkora.on('AppUpdateStateNotice', ({ status }) => keep(status));
    return list;
  });
  const expectFailure = async (release: object, button: Locator, text: string): Promise<void> => {
    const { length } = await failures.jsonValue();
    await offer(release);
    await button.click();
    await expect.poll(async () => (await failures.jsonValue()).length).toBe(length + 1);
    await dialog.getByText(text).waitFor();
  };
  const showRelease = async (): Promise<void> => {
    await check.click();
    await check.getByText('V2.0.0').waitFor();
    await check.click();
  };

  await window.getByRole('button', { name: 'Settings' }).click();
  await check.getByText("You're up to date").waitFor();
  await expectFailure({ unreachable: true }, check, 'Check failed');
  await expectFailure({ installer: 'http://elsewhere.example/2.0.0/Setup.exe' }, check, 'Check failed');

  await offer({ notes: '- **Better** <b>lights</b>' });
  await showRelease();
  await dialog.getByText('Better <b>lights</b>').waitFor();
  // With a file in place of its download folder, the program can't save the update, as on a full disk.
  data.write('velkora_connect-updater', '');
  await expectFailure({}, startUpdate, 'Update failed');
  rmSync(join(data.path, 'velkora_connect-updater'));
  await expectFailure({ damaged: true }, startUpdate, 'Update failed');
  await expectFailure({ ending: 'breaks' }, startUpdate, 'Update failed');
  // The release is withdrawn after the check, before the player starts the download.
  await offer({ withdrawn: true });
  await startUpdate.click();
  await dialog.getByText("You're up to date").waitFor();
  expect(existsSync(installer)).toBe(false);
  await dialog.getByRole('button', { name: 'Close' }).last().click();

  await offer({});
  await window.getByRole('button', { name: 'Settings' }).click();
  await showRelease();
  await startUpdate.click();
  expect(await program.ended).toBe(0);
  // On Windows, the installer only runs silently if the registry says that this user has installed the program. The
  // bench has no such entry.
  const silentOption = process.platform === 'win32' ? [] : ['/S'];
  const [file, ...installerArguments] = readFileSync(installer, 'utf8').split('\n');
  expect(file).toContain('2.0.0.exe');
  expect(installerArguments).toEqual(['--updated', ...silentOption, '--force-run']);
});
