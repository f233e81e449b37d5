import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, it, vi } from 'vitest';
import { log } from '../support/log.ts';
import { answerFileRequest } from './app-scheme.ts';

vi.mock('electron', () => ({ protocol: {} }));

const folder = mkdtempSync(join(tmpdir(), 'app-scheme-'));
mkdirSync(join(folder, 'folder'));
afterAll(() => rmSync(folder, { recursive: true }));
const request = (path: string): ReturnType<typeof answerFileRequest> =>
  answerFileRequest(`app://bundle/${path}`, folder);

it.each([
  ['list.json', { mimeType: 'application/json', charset: 'utf-8' }],
  ['PICTURE.PNG', { mimeType: 'image/png' }],
  ['licence', { mimeType: 'application/octet-stream' }],
])('serves %s whole, with its type', async (name, type) => {
  writeFileSync(join(folder, name), name);
  expect(await request(name)).toEqual({ data: Buffer.from(name), ...type });
});

it.each([
  ['..%2Fsecret', -300, 'Failed to resolve resource'],
  ['missing.png', -6, 'Resource not found'],
  ['missing.js.map', -6, undefined],
  ['folder', -2, 'Failed to read file'],
])('ends the request for %s with %i', async (path, error, logText) => {
  const logError = vi.spyOn(log, 'error').mockReset();
  expect(await request(path)).toEqual({ error });
  expect(logError.mock.calls.map(([text]) => text)).toEqual(logText ? [`[appProtocol] ${logText}`] : []);
});
