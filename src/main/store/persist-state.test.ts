import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import type { DeviceRecord } from '#common/records/device.ts';
import { defaultState } from '#common/store/state.ts';
import { log } from '../support/log.ts';
import { appStore } from './app-store.ts';
import { flushFiles } from './delayed-file.ts';
import { persistNow, startPersistence } from './persist-state.ts';

const folder = mkdtempSync(join(tmpdir(), 'persist-state-'));
const file = join(folder, 'state.json');
const logError = vi.spyOn(log, 'error');
const defaults = defaultState().AppModel;
const [noted] = defaults.lastUDiskUpdateInfo;

function startWith(text: string): typeof defaults {
  writeFileSync(file, text);
  startPersistence(file);
  return appStore.state.AppModel;
}

beforeAll(() => {
  log.transports.console.level = false;
  // Only flushes write here.
  vi.useFakeTimers();
});
beforeEach(() => void logError.mockClear());
afterAll(() => rmSync(folder, { recursive: true }));

it('starts with the saved values, but without the controllers of the last run', () => {
  const saved = {
    Devices: [{ deviceId: 'gone' }],
    CurrentDeviceId: 'gone',
    language: { code: 'de' },
    customizeColors: ['#112233'],
    connectedProductAssetsFolders: { V6: 'V6/White' },
    lastUDiskUpdateInfo: [
      { Type: 3, missing: { A: '3' } },
      { UdiskProductName: 'PX', UDiskVersionId: 5 },
      null,
    ],
    addedLater: 1,
  };
  expect(startWith(JSON.stringify({ state: { AppModel: saved } }))).toEqual({
    ...defaults,
    ...saved,
    Devices: [],
    CurrentDeviceId: '',
    language: { ...defaults.language, code: 'de' },
    lastUDiskUpdateInfo: [
      { ...noted, Type: 3, missing: { A: '3' } },
      { ...noted, UdiskProductName: 'PX' },
    ],
  });
});

it.each([
  ['no state', '{"state": null}'],
  ['a list for a state', '{"state": [1]}'],
  ['an empty file', ''],
  ['nothing', 'null'],
  [
    'values of impossible kinds',
    '{"state": {"AppModel": {"Devices": 5, "language": null, "focused": "no"}}}',
  ],
  [
    'the end of a run',
    '{"state": {"AppModel": {"isUpdating": true, "isManualUpdating": true, "deviceUpdates": ["A"]}}}',
  ],
  [
    'a controller that was tested',
    '{"state": {"AppModel": {"previewTheme": "selvaquorin", "buttonTestRawKeyMode": true}}}',
  ],
  ['a theme of a later version', '{"state": {"AppModel": {"currentTheme": "sepia"}}}'],
  ['a list for a record', '{"state": {"AppModel": {"language": [], "customizeColors": {}}}}'],
])('keeps the defaults for %s', (_, text) => {
  expect(startWith(text)).toEqual(defaults);
  expect(logError).not.toHaveBeenCalled();
});

it('takes over the one update that earlier versions remembered', () => {
  const saved = { lastUDiskUpdateInfo: { UdiskProductName: 'PX', Type: 3 } };
  expect(startWith(JSON.stringify({ state: { AppModel: saved } })).lastUDiskUpdateInfo).toEqual([
    { ...noted, UdiskProductName: 'PX', Type: 3 },
  ]);
});

it('drops what has the wrong kind among others, and keeps the rest', () => {
  const saved = {
    customizeColors: ['#112233', null, 5, 'transparent'],
    connectedProductTypes: [{}, 'V6'],
    connectedProductAssetsFolders: { V6: 'V6/White', Z9CE: { toString: 1 } },
  };
  expect(startWith(JSON.stringify({ state: { AppModel: saved } }))).toEqual({
    ...defaults,
    customizeColors: ['#112233', 'transparent'],
    connectedProductTypes: ['V6'],
    connectedProductAssetsFolders: { V6: 'V6/White' },
  });
});

it('keeps a copy of a damaged file', () => {
  expect(startWith('{"state": {')).toEqual(defaults);
  expect(logError).toHaveBeenCalledWith('[Store] Failed to read persisted state:', expect.any(SyntaxError));
  expect(readFileSync(`${file}.damaged`, 'utf8')).toBe('{"state": {');
});

it('leaves a file that can’t be read now for the next start', () => {
  const unreadable = join(folder, 'unreadable.json');
  mkdirSync(unreadable);
  startPersistence(unreadable);
  appStore.dispatch('setTheme', 'light');
  flushFiles();
  expect(persistNow()).toBe(false);
  expect(logError.mock.calls).toEqual([['[Store] Failed to read persisted state:', expect.any(Error)]]);
});

it('lets no file reach what all objects share', () => {
  startWith(
    '{"state": {"__proto__": {"polluted": 1}, "AppModel": {"language": {"__proto__": {"polluted": 1}}}}}',
  );
  expect(({} as { polluted?: number }).polluted).toBeUndefined();
  expect(appStore.getters.getLanguage).toEqual(defaults.language);
});

it('writes the whole state, and only after changes that are worth it', () => {
  rmSync(file);
  startPersistence(file);
  const device = { deviceId: 'A' } as DeviceRecord;
  appStore.dispatch('setDevice', device);
  flushFiles();
  expect(() => readFileSync(file)).toThrow('ENOENT');

  appStore.dispatch('setTheme', 'light');
  flushFiles();
  const saved = readFileSync(file, 'utf8');
  expect(saved).toBe(JSON.stringify({ state: appStore.state }, null, 2));
  expect(JSON.parse(saved).state.AppModel).toMatchObject({ currentTheme: 'light', Devices: [device] });
});
