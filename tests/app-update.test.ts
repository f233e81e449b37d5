import { existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { DataFolder, startProgram } from './support/program.ts';

it('tells why a newer release can’t be had, keeps working, and installs it once it can', async () => {
  const data = new DataFolder();
  const program = await startProgram(data);
  const { window } = program;
  const offer = (release: object): Promise<unknown> =>
    program.control('/desktop/release', { version: '2.0.0', ...release });
  const dialog = window.getByRole('dialog');
  const installer = join(data.path, 'installer.txt');

  await window.getByRole('button', { name: 'Settings' }).click();
  const check = dialog.getByRole('button', { name: 'Check for updates' });
  await check.getByText("You're up to date").waitFor();
  for (const fault of [{ unreachable: true }, { installer: 'http://elsewhere.example/2.0.0/Setup.exe' }]) {
    await offer(fault);
    await check.click();
    await check.getByText('Check failed').waitFor();
  }
  await offer({ notes: 'Better <b>lights</b>' });
  await check.click();
  await check.getByText('V2.0.0').waitFor();
  await check.click();
  await dialog.getByText('Better <b>lights</b>').waitFor();

  const start = dialog.getByRole('button', { name: /Download and update|Retry/ });
  const fail = async (fault: object): Promise<void> => {
    await offer(fault);
    await start.click();
    await dialog.getByText('Update failed').waitFor();
  };
  // As on a full disk, there is no room for it.
  data.write('velkora_connect-updater', '');
  await fail({});
  rmSync(join(data.path, 'velkora_connect-updater'));
  await fail({ damaged: true });
  await fail({ ending: 'breaks' });
  // Taken back between the look and the download.
  await offer({ withdrawn: true });
  await start.click();
  await dialog.getByText("You're up to date").waitFor();
  expect(existsSync(installer)).toBe(false);
  await dialog.getByRole('button', { name: 'Close' }).last().click();

  await offer({});
  await window.getByRole('button', { name: 'Settings' }).click();
  await check.click();
  await check.getByText('V2.0.0').waitFor();
  await check.click();
  await start.click();
  expect(await program.ended).toBe(0);
  expect(readFileSync(installer, 'utf8')).toContain(
    'Velkora-Connect-Setup-2.0.0.exe\n--updated\n/S\n--force-run',
  );
});
