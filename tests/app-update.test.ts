import type {} from '#ui/core/platform.ts';
import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import type { Locator } from 'playwright-core';
import { expect, it } from 'vitest';
import { DataFolder, startProgram } from './support/program.ts';

it('tells why a newer release can’t be had, keeps working, and installs it once it can', async () => {
  const data = new DataFolder();
  const program = await startProgram(data);
  const { window } = program;
  const dialog = window.getByRole('dialog');
  const check = dialog.getByRole('button', { name: 'Check for updates' });
  const start = dialog.getByRole('button', { name: /Download and update|Retry/ });
  const installer = join(data.path, 'installer.txt');

  const offer = (release: object): Promise<unknown> =>
    program.control('/desktop/release', { version: '2.0.0', ...release });
  const failures = await window.evaluateHandle(() => {
    const list: string[] = [];
    const keep = (status: string): unknown => status === 'error' && list.push(status);
    globalThis.window.velkora.on('AppUpdateStateNotice', ({ status }) => keep(status));
    return list;
  });
  const fail = async (release: object, button: Locator, text: string): Promise<void> => {
    const { length } = await failures.jsonValue();
    await offer(release);
    await button.click();
    await expect.poll(async () => (await failures.jsonValue()).length).toBe(length + 1);
    await dialog.getByText(text).waitFor();
  };
  const open = async (): Promise<void> => {
    await check.click();
    await check.getByText('V2.0.0').waitFor();
    await check.click();
  };

  await window.getByRole('button', { name: 'Settings' }).click();
  await check.getByText("You're up to date").waitFor();
  await fail({ unreachable: true }, check, 'Check failed');
  await fail({ installer: 'http://elsewhere.example/2.0.0/Setup.exe' }, check, 'Check failed');

  await offer({ notes: 'Better <b>lights</b>' });
  await open();
  await dialog.getByText('Better <b>lights</b>').waitFor();
  // There is no room for it, as on a full disk.
  data.write('velkora_connect-updater', '');
  await fail({}, start, 'Update failed');
  rmSync(join(data.path, 'velkora_connect-updater'));
  await fail({ damaged: true }, start, 'Update failed');
  await fail({ ending: 'breaks' }, start, 'Update failed');
  // Taken back between the look and the download.
  await offer({ withdrawn: true });
  await start.click();
  await dialog.getByText("You're up to date").waitFor();
  expect(existsSync(installer)).toBe(false);
  await dialog.getByRole('button', { name: 'Close' }).last().click();

  await offer({});
  await window.getByRole('button', { name: 'Settings' }).click();
  await open();
  await start.click();
  expect(await program.ended).toBe(0);
  // On a Windows PC, the program asks the registry whose installation it is, and the bench has none.
  const silently = process.platform === 'win32' ? [] : ['/S'];
  const [file, ...told] = readFileSync(installer, 'utf8').split('\n');
  expect(file).toContain('2.0.0.exe');
  expect(told).toEqual(['--updated', ...silently, '--force-run']);
});
