import { expect, it } from 'vitest';
import { makerConstants } from '../src/main/support/maker-constants.ts';
import { DataFolder, startProgram } from './support/program.ts';

/** An upload that support has received. */
interface Upload {
  headers: object;
  fields: Record<string, string>;
  files: Record<string, string>;
}

it('sends both logs to support when the player asks for it, and shows the id of the upload or why it failed', async () => {
  const program = await startProgram(new DataFolder());
  const dialog = program.window.getByRole('dialog');
  const upload = async (fault: object): Promise<void> => {
    await program.control('/desktop/uploads', fault);
    await program.window.keyboard.press('Control+u');
    await dialog.getByRole('button', { name: 'Confirm' }).click();
  };
  for (const [fault, reason] of [
    [
      { status: 500, body: 'Storage upload failed' },
      'Storage upload failed, please check your configuration',
    ],
    [{ status: 409, body: 'Upload ID already exists' }, 'Upload ID already exists, please try again'],
    [{ body: '<html>' }, 'Data format error, please try again'],
    [{ body: '{}' }, 'Data format error, please try again'],
  ] as const) {
    await upload(fault);
    await dialog.getByText(reason).waitFor();
    await dialog.getByRole('button', { name: 'Close' }).click();
  }
  await upload({});
  const id = await dialog.getByRole('textbox').inputValue();
  expect(id).toMatch(/^\d{6}[0-9A-F]{6}$/);
  await dialog.getByRole('button').first().click();
  const uploads = await program.control<Upload[]>('/desktop/uploads');
  const { headers, fields, files } = uploads.at(-1)!;
  expect(headers).toEqual({
    authorization: `Bearer ${makerConstants.logServiceKey}`,
    userAgent: 'Velkora-Connect/1.14.5',
  });
  expect(fields).toMatchObject({
    uploadId: id,
    appVersion: '1.14.5',
    timestamp: expect.stringMatching(/Z$/),
  });
  expect(files).toEqual({
    'main.log': expect.stringContaining('Velkora Connect starting'),
    'renderer.log': expect.stringContaining('Received upload status'),
  });
  expect(Object.values(files).join()).not.toContain(makerConstants.logServiceKey);
});
