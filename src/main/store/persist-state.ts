import { copyFileSync, existsSync, readFileSync } from 'node:fs';
import { isPlainObject, isSafeKey, type PlainObject } from '#common/plain-data.ts';
import { persistedMutations } from '#common/store/mutations.ts';
import { defaultState, type AppState, type RootState } from '#common/store/state.ts';
import { log } from '../support/log.ts';
import { appStore } from './app-store.ts';
import { DelayedFile } from './delayed-file.ts';

/** All themes. With any other one, the pages would be unreadable. */
const THEMES = ['dark', 'light'];

/** Parts of the state that are only valid until the program ends. They are saved with the others, but not restored. */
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

/** Writes the state at once. `startPersistence` sets this function. Before that, there is nothing to write. */
let writeNow = (): boolean => true;

/**
 * Writes the state at once, for changes that have to survive a crash. Other changes are written a little later. Returns
 * false if the state can't be written.
 */
export const persistNow = (): boolean => writeNow();

/**
 * Loads the state from the file. Also saves later changes there, unless the file must not be overwritten. Call once.
 */
export function startPersistence(path: string): void {
  const { savedState, canOverwrite } = loadState(path);
  appStore.state = restoreState(savedState);
  if (!canOverwrite) {
    writeNow = () => false;
    return;
  }
  const file = new DelayedFile(
    path,
    () => JSON.stringify({ state: appStore.state }, null, 2),
    (error) => log.error('[Store] Failed to persist state:', error),
  );
  writeNow = () => file.flush();
  appStore.subscribe(({ mutation }) => {
    if (persistedMutations.includes(mutation)) file.requestWrite();
  });
}

/** What `loadState` has found. `savedState` is undefined if there is no file, or if it can't be read. */
interface LoadedState {
  savedState?: unknown;
  /** False if the file must not be changed, as it's the only copy of the player's settings. */
  canOverwrite: boolean;
}

/** Reads the saved state. A file that can't be read may only be overwritten if it's damaged and was copied before. */
function loadState(path: string): LoadedState {
  try {
    return { savedState: readState(path), canOverwrite: true };
  } catch (error) {
    log.error('[Store] Failed to read persisted state:', error);
    // A file that can't even be opened may be fine at the next start.
    const isDamaged = error instanceof SyntaxError;
    const wasCopied = isDamaged && copyDamagedFile(path);
    return { canOverwrite: wasCopied };
  }
}

/** Returns the saved state, or undefined if there is none. Throws a `SyntaxError` if the file is damaged. */
function readState(path: string): unknown {
  if (!existsSync(path)) return undefined;
  const text = readFileSync(path, 'utf8');
  return text === '' ? undefined : (JSON.parse(text) as { state?: unknown } | null)?.state;
}

/**
 * Copies a damaged file, as support may be able to recover the player's settings from it. Returns false if copying
 * fails.
 */
function copyDamagedFile(path: string): boolean {
  try {
    copyFileSync(path, `${path}.damaged`);
    return true;
  } catch (error) {
    log.error('[Store] Failed to keep the damaged state:', error);
    return false;
  }
}

/** Returns the default state with all saved values that are still valid. */
function restoreState(savedState: unknown): RootState {
  const state = defaultState();
  const { AppModel: defaults } = defaultState();
  if (isPlainObject(savedState)) applySaved(state as unknown as PlainObject, savedState);
  for (const name of TEMPORARY_MEMBERS) Object.assign(state.AppModel, { [name]: defaults[name] });
  if (!THEMES.includes(state.AppModel.currentTheme)) state.AppModel.currentTheme = defaults.currentTheme;
  return state;
}

/** Like `typeof`, but tells lists and null from other objects. */
function kindOf(value: unknown): string {
  if (Array.isArray(value)) return 'list';
  return value === null ? 'null' : typeof value;
}

const isText = (value: unknown): boolean => typeof value === 'string';

/** Returns the texts in a saved list, or the defaults if it's no list. */
const restoreTexts = (defaults: unknown[], saved: unknown): unknown[] =>
  Array.isArray(saved) ? saved.filter(isText) : defaults;

/** Returns the objects in a saved list, or the defaults if there are none. What they lack is taken from `example`. */
function restoreObjects(defaults: unknown[], example: PlainObject, saved: unknown): unknown[] {
  // Earlier versions saved a single object instead of a list, and objects with fewer members.
  const savedObjects = [saved].flat().filter(isPlainObject);
  const restored = savedObjects.map((savedObject) => {
    const completeObject = structuredClone(example);
    applySaved(completeObject, savedObject);
    return completeObject;
  });
  return restored.length ? restored : defaults;
}

/**
 * Returns what is valid in a saved list. It may contain objects like the first item of the default list or, if that
 * list is empty, texts.
 */
function restoreList(defaults: unknown[], saved: unknown): unknown[] {
  const [example] = defaults;
  return isPlainObject(example) ? restoreObjects(defaults, example, saved) : restoreTexts(defaults, saved);
}

/** Returns false if a saved value is of another kind than the default one, as code would then fail with it. */
function hasRightKind(key: string, saved: unknown, defaultValue: unknown): boolean {
  const hasNoDefault = defaultValue === undefined;
  // `Type` names a firmware package. It's a text by default, but can also be a number.
  const isPackageNumber = key === 'Type' && typeof saved === 'number';
  return hasNoDefault || isPackageNumber || kindOf(saved) === kindOf(defaultValue);
}

/** Replaces the default values in `target` by the saved ones. Ignores saved values of another kind than the default. */
function applySaved(target: PlainObject, saved: PlainObject): void {
  // Only tables of texts are empty by default. Their members have no default that would show the right kind.
  const isTableOfTexts = Object.keys(target).length === 0;
  for (const [key, value] of Object.entries(saved)) {
    if (!isSafeKey(key)) continue;
    if (isTableOfTexts) {
      if (isText(value)) target[key] = value;
      continue;
    }
    const defaultValue = target[key];
    if (isPlainObject(defaultValue) && isPlainObject(value)) applySaved(defaultValue, value);
    else if (Array.isArray(defaultValue)) target[key] = restoreList(defaultValue, value);
    else if (hasRightKind(key, value, defaultValue)) target[key] = value;
  }
}
