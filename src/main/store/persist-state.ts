import { copyFileSync, existsSync, readFileSync } from 'node:fs';
import { isRecord, isSafeKey, type PlainRecord } from '#common/plain-data.ts';
import { persistedMutations } from '#common/store/mutations.ts';
import { defaultState, type AppState, type RootState } from '#common/store/state.ts';
import { log } from '../support/log.ts';
import { appStore } from './app-store.ts';
import { DelayedFile } from './delayed-file.ts';

/** In any other, nothing could be read. */
const THEMES = ['dark', 'light'];

/** The file also tells of the controllers of the last run, and of what was done with them. */
const OF_ONE_RUN = [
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

/** Until the file is read, there is nothing to lose. */
let write = (): boolean => true;

/** For what must be known again even after a crash. False when it can't be written. */
export const persistNow = (): boolean => write();

/** Starts the store with what the file holds, and keeps the file up to date from then on. */
export function startPersistence(file: string): void {
  const stateFile = new DelayedFile(
    file,
    () => JSON.stringify({ state: appStore.state }, null, 2),
    (error) => log.error('[Store] Failed to persist state:', error),
  );
  let saved: unknown;
  let isKept = true;
  try {
    saved = readState(file);
  } catch (error) {
    log.error('[Store] Failed to read persisted state:', error);
    isKept = error instanceof SyntaxError && keepDamaged(file);
  }
  appStore.state = restoredState(saved);
  write = () => isKept && stateFile.flush();
  // What can't be read now may be fine at the next start.
  if (isKept)
    appStore.subscribe(({ mutation }) => {
      if (persistedMutations.includes(mutation)) stateFile.request();
    });
}

function readState(file: string): unknown {
  if (!existsSync(file)) return undefined;
  const text = readFileSync(file, 'utf8');
  return text === '' ? undefined : (JSON.parse(text) as { state?: unknown } | null)?.state;
}

/** Support may still find the user's settings in it. */
function keepDamaged(file: string): boolean {
  try {
    copyFileSync(file, `${file}.damaged`);
    return true;
  } catch (error) {
    log.error('[Store] Failed to keep the damaged state:', error);
    return false;
  }
}

function restoredState(saved: unknown): RootState {
  const state = defaultState();
  if (isRecord(saved)) overlay(state as unknown as PlainRecord, saved);
  const { AppModel: defaults } = defaultState();
  Object.assign(state.AppModel, Object.fromEntries(OF_ONE_RUN.map((name) => [name, defaults[name]])));
  if (!THEMES.includes(state.AppModel.currentTheme)) state.AppModel.currentTheme = defaults.currentTheme;
  return state;
}

const kindOf = (value: unknown): string =>
  Array.isArray(value) ? 'list' : value === null ? 'null' : typeof value;

const isText = (value: unknown): boolean => typeof value === 'string';

/** A list that begins with a record holds further ones like it, any other one only texts. */
function restoredList(defaults: unknown[], saved: unknown): unknown[] {
  const [template] = defaults;
  if (!isRecord(template)) return Array.isArray(saved) ? saved.filter(isText) : defaults;
  // Earlier versions kept only the newest one.
  const records = [saved].flat().filter(isRecord);
  const restored = records.map((record) => {
    const one = structuredClone(template);
    overlay(one, record);
    return one;
  });
  return restored.length ? restored : defaults;
}

/** A value of another kind than its default would stop the program where it is used, so the default stays. */
function overlay(defaults: PlainRecord, saved: PlainRecord): void {
  // What begins empty, a list or a record, holds only texts.
  const isOpen = !Object.keys(defaults).length;
  for (const [key, value] of Object.entries(saved)) {
    const known = defaults[key];
    if (!isSafeKey(key) || (isOpen && !isText(value))) continue;
    if (isRecord(known) && isRecord(value)) overlay(known, value);
    else if (Array.isArray(known)) defaults[key] = restoredList(known, value);
    // A firmware package's type is a text or a number.
    else if (known === undefined || kindOf(known) === kindOf(value) || key === 'Type') defaults[key] = value;
  }
}
