import { copyFileSync, existsSync, readFileSync } from 'node:fs';
import { isRecord, isSafeKey, type PlainRecord } from '#common/plain-data.ts';
import { persistedMutations } from '#common/store/mutations.ts';
import { defaultState, type AppState, type RootState } from '#common/store/state.ts';
import { log } from '../support/log.ts';
import { appStore } from './app-store.ts';
import { DelayedFile } from './delayed-file.ts';

/** With any other theme, the pages would be unreadable. */
const THEMES = ['dark', 'light'];

/** These members are saved, too, but are only valid in the run that has saved them. So they aren't restored. */
const TEMPORARY_MEMBERS = [
  'Devices',
  'LoadingDevices',
  'CurrentDeviceId',
  'previewTheme',
  'appUpdateState',
  'isTestMode',
  'buttonTestRawKeyMode',
  'isUpdating',
  'isManualUpdating',
  'deviceUpdates',
] as const satisfies (keyof AppState)[];

/** Before the file has been read, there is nothing to write. */
let writeNow = (): boolean => true;

/** Writes the state at once, for what has to survive a crash. Returns false if the file can't be written. */
export const persistNow = (): boolean => writeNow();

/** Loads the store's state from the file. From then on, the file is kept up to date. */
export function startPersistence(path: string): void {
  const file = new DelayedFile(
    path,
    () => JSON.stringify({ state: appStore.state }, null, 2),
    (error) => log.error('[Store] Failed to persist state:', error),
  );
  let savedState: unknown;
  let canOverwrite = true;
  try {
    savedState = readState(path);
  } catch (error) {
    log.error('[Store] Failed to read persisted state:', error);
    // If the file can't be read at all, it may be fine at the next start.
    canOverwrite = error instanceof SyntaxError && copyDamagedFile(path);
  }
  appStore.state = restoreState(savedState);
  writeNow = () => canOverwrite && file.flush();
  if (canOverwrite)
    appStore.subscribe(({ mutation }) => {
      if (persistedMutations.includes(mutation)) file.request();
    });
}

function readState(path: string): unknown {
  if (!existsSync(path)) return undefined;
  const text = readFileSync(path, 'utf8');
  return text === '' ? undefined : (JSON.parse(text) as { state?: unknown } | null)?.state;
}

/** Support may still be able to recover the user's settings from the copy. Returns false if copying fails. */
function copyDamagedFile(path: string): boolean {
  try {
    copyFileSync(path, `${path}.damaged`);
    return true;
  } catch (error) {
    log.error('[Store] Failed to keep the damaged state:', error);
    return false;
  }
}

function restoreState(savedState: unknown): RootState {
  const state = defaultState();
  if (isRecord(savedState)) applySaved(state as unknown as PlainRecord, savedState);
  const { AppModel: defaults } = defaultState();
  for (const name of TEMPORARY_MEMBERS) Object.assign(state.AppModel, { [name]: defaults[name] });
  if (!THEMES.includes(state.AppModel.currentTheme)) state.AppModel.currentTheme = defaults.currentTheme;
  return state;
}

const kindOf = (value: unknown): string =>
  Array.isArray(value) ? 'list' : value === null ? 'null' : typeof value;

const isText = (value: unknown): boolean => typeof value === 'string';

/**
 * Restores a list of records or texts. If the list has records, the defaults hold a template that completes each saved
 * one.
 */
function restoreList(defaults: unknown[], saved: unknown): unknown[] {
  const [template] = defaults;
  if (!isRecord(template)) return Array.isArray(saved) ? saved.filter(isText) : defaults;
  // Earlier versions saved a single record instead of a list.
  const savedRecords = [saved].flat().filter(isRecord);
  const restored = savedRecords.map((savedRecord) => {
    const record = structuredClone(template);
    applySaved(record, savedRecord);
    return record;
  });
  return restored.length ? restored : defaults;
}

/**
 * Overwrites the members of a default record with the saved ones. A saved value of another kind than the default is
 * ignored, as it would crash the program where it's used.
 */
function applySaved(record: PlainRecord, saved: PlainRecord): void {
  // Records that are empty by default can have any members, but only texts.
  const hasOnlyTexts = !Object.keys(record).length;
  for (const [key, value] of Object.entries(saved)) {
    const current = record[key];
    if (!isSafeKey(key) || (hasOnlyTexts && !isText(value))) continue;
    if (isRecord(current) && isRecord(value)) applySaved(current, value);
    else if (Array.isArray(current)) record[key] = restoreList(current, value);
    // `Type`, which names a firmware package, can be a text or a number.
    else if (current === undefined || kindOf(current) === kindOf(value) || key === 'Type')
      record[key] = value;
  }
}
