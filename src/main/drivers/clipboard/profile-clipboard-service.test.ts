import { gzipSync } from 'node:zlib';
import { clipboard } from 'electron';
import { beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { PlainRecord } from '#common/plain-data.ts';
import { log } from '../../support/log.ts';
import { encryptWithPassword } from '../../support/password-cipher.ts';
import { createProfileClipboardService } from './profile-clipboard-service.ts';

const defaults = { turbo: 0, curve: { type: 1, points: [1, 2, 3] }, audio: { volume: 5, muted: false } };
const emitResult = vi.fn();
const applyImportedModel = vi.fn();
const getCurrentModel = vi.fn<() => PlainRecord | undefined>();

const { exportToClipboard, importFromClipboard } = createProfileClipboardService({
  productType: 'P6S',
  resolveProfileIndex: ({ profileIndex = 1 }) => profileIndex,
  getCurrentModel,
  getDefaultModel: () => defaults,
  prepareExportModel: ({ currentModel }) => currentModel,
  finalizeImportedModel: ({ mergedModel }) => mergedModel,
  applyImportedModel,
  emitResult,
});

async function paste(text: string): Promise<unknown> {
  clipboard.writeText(text);
  await importFromClipboard({ profileIndex: 2 });
  return applyImportedModel.mock.lastCall?.[0].finalModel;
}

const sealed = (json: string, password = 'WOLBT'): string => {
  const encrypted = encryptWithPassword(gzipSync(json).toString('base64'), password);
  return `VELKORA:${Buffer.from(encrypted, 'hex').toString('base64')}`;
};

/** From another installation. */
const copiedDefault =
  'VELKORA:lgqRthHYUYWahhFhvxzowzEqUpdEBz+4+RlrgyeFFJ3uV/oBXQ2/Q5scrv3aJclVl6fHnql9xkSpIa+IRQKiRWtt0+c2' +
  'rVp4GjNSQXmiA3Vpvd1Er+R8vSsQ9j3tY0PScUevvYjkoaWYgiaPfwjEGQ==';

beforeAll(() => void (log.transports.console.level = false));
beforeEach(() => {
  vi.resetAllMocks();
  getCurrentModel.mockReturnValue({});
});

it('pastes what was copied over the defaults', async () => {
  const copied = { turbo: 3, curve: { type: 1, points: [1, 9, 3] }, audio: { muted: false } };
  getCurrentModel.mockReturnValue(copied);
  exportToClipboard({ profileIndex: 1 });
  expect(emitResult.mock.calls).toEqual([[true, '', 'export']]);
  const text = clipboard.readText();
  expect(text).toMatch(/^VELKORA:[\w+/]+=*$/);

  getCurrentModel.mockReturnValue({ turbo: 7, audio: { volume: 1 } });
  expect(await paste(text)).toEqual({ ...copied, audio: defaults.audio });
  expect(applyImportedModel.mock.lastCall?.[0].profileIndex).toBe(2);
  expect(emitResult).toHaveBeenLastCalledWith(true, '', 'import');
});

it.each([
  ['as it was written', copiedDefault],
  ['quoted', `\uFEFF "${copiedDefault} "\r\n`],
  ['as plain JSON', '{"v":1,"diff":{}}'],
])('takes a text from elsewhere, %s', async (_, text) => {
  expect(await paste(text)).toEqual(defaults);
});

it('takes only members that the model knows', async () => {
  const warn = vi.spyOn(log, 'warn');
  const pasted = await paste(`{
    "ProfileId": "a", "turbo": null, "extra": 1, "constructor": {"prototype": {"hit": 1}}, "__proto__": {"hit": 1},
    "audio": {"ProfileId": "a", "volume": 2, "__proto__": {"hit": 1}},
    "curve": {"points": [{"x": 1, "__proto__": {"hit": 1}}]}
  }`);
  expect(pasted).toStrictEqual({
    ProfileId: 'a',
    turbo: 0,
    audio: { volume: 2, muted: false },
    curve: { type: 1, points: [{ x: 1 }] },
  });
  expect(warn.mock.lastCall?.[1]).toMatchObject({
    droppedPaths: ['extra', 'constructor', 'audio.ProfileId'],
  });
  expect(defaults.curve.points).toEqual([1, 2, 3]);
});

it.each([
  ['nothing', 'ClipboardEmpty', ' \n'],
  ['any text', 'ClipboardPrefixInvalid', 'any text'],
  ['only a prefix', 'ClipboardCipherEmpty', 'VELKORA:  '],
  ['half a text', 'DecodeFailed', copiedDefault.slice(0, -30)],
  ['JSON behind the prefix', 'DecodeFailed', 'VELKORA:{}'],
  ['another password', 'DecodeFailed', sealed('{}', 'another')],
  ['a small text that unpacks to a large one', 'DecodeFailed', sealed(`{}${' '.repeat(2 ** 20)}`)],
  ['a large text', 'DecodeFailed', `{}${' '.repeat(2 ** 20)}{}`],
  ['a deep list', 'DecodeFailed', `{"curve":{"points":${'['.repeat(40)}${']'.repeat(40)}}}`],
  ['a list deeper than the stack', 'DecodeFailed', '['.repeat(100_000) + ']'.repeat(100_000)],
  ['a list', 'DecodeFailed', '[]'],
  ['a version as text', 'SchemaVersionInvalid', '{"v":"1","diff":{}}'],
  ['no version', 'SchemaVersionInvalid', '{"v":null}'],
  ['another model', 'ProductTypeMismatch', '{"v":1,"productType":"Z9CE","diff":{}}'],
  ['a list as difference', 'DiffMissing', '{"v":1,"productType":"","diff":[]}'],
  ['text for a number', 'DiffTypeMismatch', '{"turbo":"3"}'],
  ['a record for a number', 'DiffTypeMismatch', '{"turbo":{}}'],
  ['a record for a list', 'DiffTypeMismatch', '{"curve":{"points":{}}}'],
  ['null for a record', 'DiffTypeMismatch', '{"audio":null}'],
])('refuses %s: %s', async (_, code, text) => {
  await paste(text);
  expect(emitResult.mock.calls).toEqual([[false, code, 'import']]);
  expect(applyImportedModel).not.toHaveBeenCalled();
});

it('tells when the controller does not take the profile', async () => {
  applyImportedModel.mockRejectedValue(new Error('unplugged'));
  await paste(copiedDefault);
  expect(emitResult.mock.calls).toEqual([[false, 'ApplyImportFailed', 'import']]);
});

it('leaves the clipboard alone when there is nothing to copy', () => {
  clipboard.writeText('mine');
  getCurrentModel.mockReturnValue(undefined);
  exportToClipboard();
  expect(emitResult.mock.calls).toEqual([[false, 'ProfileNotFound', 'export']]);
  expect(clipboard.readText()).toBe('mine');
});
