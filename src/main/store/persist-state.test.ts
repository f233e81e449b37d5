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
const [defaultUpdateInfo] = defaults.lastUDiskUpdateInfo;

/** Starts the store with this content of the state file. */
function startWith(text: string): typeof defaults {
  writeFileSync(file, text);
  startPersistence(file);
  return appStore.state.AppModel;
}

beforeAll(() => {
  log.transports.console.level = false;
  // Without running timers, only `flushFiles` writes the file.
  vi.useFakeTimers();
});
beforeEach(() => void logError.mockClear());
afterAll(() => rmSync(folder, { recursive: true }));

it('restores the saved values, but not the controllers of the last run', () => {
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
      { ...defaultUpdateInfo, Type: 3, missing: { A: '3' } },
      { ...defaultUpdateInfo, UdiskProductName: 'PX' },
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
  ['a list for an object', '{"state": {"AppModel": {"language": [], "customizeColors": {}}}}'],
])('keeps the defaults for %s', (_, text) => {
  expect(startWith(text)).toEqual(defaults);
  expect(logError).not.toHaveBeenCalled();
});

it('restores the single update that earlier versions have saved', () => {
  const saved = { lastUDiskUpdateInfo: { UdiskProductName: 'PX', Type: 3 } };
  expect(startWith(JSON.stringify({ state: { AppModel: saved } })).lastUDiskUpdateInfo).toEqual([
    { ...defaultUpdateInfo, UdiskProductName: 'PX', Type: 3 },
  ]);
});

it('drops list items and members of the wrong kind, and keeps the others', () => {
  const saved = {
    customizeColors: ['#112233', null, 5, 'transparent'],
    connectedProductTypes: [{}, 'V6'],
    connectedProductAssetsFolders: { V6: 'V6/White', Z9CE: { toString: 1 } },
    lastUDiskUpdateInfo: [{ UdiskProductName: 'PX', Type: {} }],
  };
  expect(startWith(JSON.stringify({ state: { AppModel: saved } }))).toEqual({
    ...defaults,
    customizeColors: ['#112233', 'transparent'],
    connectedProductTypes: ['V6'],
    connectedProductAssetsFolders: { V6: 'V6/White' },
    lastUDiskUpdateInfo: [{ ...defaultUpdateInfo, UdiskProductName: 'PX' }],
  });
});

it('keeps a copy of a damaged file', () => {
  expect(startWith('{"state": {')).toEqual(defaults);
  expect(logError).toHaveBeenCalledWith('[Store] Failed to read persisted state:', expect.any(SyntaxError));
  expect(readFileSync(`${file}.damaged`, 'utf8')).toBe('{"state": {');
});

it('never overwrites a file that can’t be read', () => {
  const unreadable = join(folder, 'unreadable.json');
  mkdirSync(unreadable);
  startPersistence(unreadable);
  appStore.dispatch('setTheme', 'light');
  flushFiles();
  expect(persistNow()).toBe(false);
  expect(logError.mock.calls).toEqual([['[Store] Failed to read persisted state:', expect.any(Error)]]);
});

it('does not let the file change the prototype of all objects', () => {
  startWith(
    '{"state": {"__proto__": {"polluted": 1}, "AppModel": {"language": {"__proto__": {"polluted": 1}}}}}',
  );
  expect(({} as { polluted?: number }).polluted).toBeUndefined();
  expect(appStore.getters.getLanguage).toEqual(defaults.language);
});

it('writes the whole state, but only after mutations that are marked as persisted', () => {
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
