import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { extname, join, parse } from 'node:path';
import { app } from 'electron';
import type { DeviceRequestPayloads, WallpaperResult } from '#common/messages.ts';
import { pictureKind } from '#common/pictures.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { log } from '../../support/log.ts';
import { replaceFile } from '../../support/replace-file.ts';
import type { Library } from '../build2/stored-records.ts';
import type { NativeDevice } from '../connections.ts';
import { SUCCESS } from '../library/status.ts';
import type { Ability, AbilityContext } from '../native-model.ts';
import { DONE, patientRetries, retry, TRY_AGAIN, type TryResult } from '../retry.ts';

interface Picture {
  /** The format, such as `png`. Also the extension of the file. */
  kind: string;
  bytes: Buffer;
}

/** A data URL with a picture. The group is the picture in Base64. */
const PICTURE_URL = /^data:image\/(?:png|bmp|jpe?g);base64,([a-z\d+/=]+)$/i;
/** The most characters that a picture in Base64 can have. */
const MAX_LENGTH = 8 * 1024 * 1024;
// The size of the controller's screen, in pixels:
const SCREEN_WIDTH = 160;
const SCREEN_HEIGHT = 80;

/**
 * Returns the picture in a data URL. The bytes tell the format, whatever the URL says. Undefined if the format is
 * unknown or the picture too large.
 */
function parsePicture(imageData: unknown): Picture | undefined {
  const [, base64] = PICTURE_URL.exec(String(imageData)) ?? [];
  if (!base64 || base64.length > MAX_LENGTH) return undefined;
  const bytes = Buffer.from(base64, 'base64');
  const kind = pictureKind(bytes);
  return kind ? { kind, bytes } : undefined;
}

/** Takes the place of a data URL if there is no picture. */
const NO_PICTURE = '';

function dataUrlOf({ kind, bytes }: Picture): string {
  return `data:image/${kind};base64,${bytes.toString('base64')}`;
}

/** Returns the folder with the last picture of each controller's screen, as controllers can't return their pictures. */
function savedFolder(): string {
  return join(app.getPath('userData'), 'wallpapers');
}

/** The name of the file in which older versions of the program kept one picture for all controllers. */
const SHARED_NAME = 'last-wallpaper';
/** Returns the name of a controller's file, without its extension. `mac` is the controller's address. */
function baseNameFor(mac: string): string {
  return `${SHARED_NAME}-${mac}`;
}

function findSavedFile(baseName: string): string | undefined {
  if (!existsSync(savedFolder())) return undefined;
  const file = readdirSync(savedFolder()).find((candidate) => parse(candidate).name === baseName);
  return file && join(savedFolder(), file);
}

/** Renames the file of an older version, so that it belongs to this controller. */
function adoptSharedFile(mac: string): string | undefined {
  const sharedFile = findSavedFile(SHARED_NAME);
  if (!sharedFile) return undefined;
  const ownFile = join(savedFolder(), baseNameFor(mac) + extname(sharedFile));
  renameSync(sharedFile, ownFile);
  return ownFile;
}

/** Returns the player's picture as a data URL, or an empty text if there is none, or its file can't be read. */
export function lastWallpaper(mac: string): string {
  try {
    const file = findSavedFile(baseNameFor(mac)) ?? adoptSharedFile(mac);
    if (!file) return NO_PICTURE;
    const extensionWithoutDot = extname(file).slice(1);
    return dataUrlOf({ kind: extensionWithoutDot, bytes: readFileSync(file) });
  } catch {
    return NO_PICTURE;
  }
}

/**
 * Saves the picture, and returns the file's path. Returns null after an error, which is only logged, as the controller
 * already has the picture.
 */
function savePicture(mac: string, { kind, bytes }: Picture): string | null {
  try {
    mkdirSync(savedFolder(), { recursive: true });
    const baseName = baseNameFor(mac);
    const oldFile = findSavedFile(baseName);
    const newFile = join(savedFolder(), `${baseName}.${kind}`);
    replaceFile(newFile, bytes);
    // An old picture in another format has another extension, so the new file hasn't replaced it.
    if (oldFile && oldFile !== newFile) rmSync(oldFile);
    return newFile;
  } catch (error) {
    log.error('saveWallpaperHistory failed', error);
    return null;
  }
}

function deleteSavedPicture(mac: string): void {
  try {
    const file = findSavedFile(baseNameFor(mac));
    if (file) rmSync(file);
  } catch (error) {
    log.warn('last wallpaper not removed', error);
  }
}

function createTempFolderIn(folder: string): Promise<string> {
  return mkdtemp(join(folder, 'velkora-wallpaper-'));
}

/**
 * Creates a folder for a picture that the library has to read. The library can't open a path with unusual characters,
 * such as some user names have. So the folder is in the public one, whose path has no user name.
 */
async function createTempFolder(): Promise<string> {
  try {
    return await createTempFolderIn(process.env.PUBLIC || tmpdir());
  } catch (error) {
    log.warn('create public wallpaper dir failed, fallback to os tmp', error);
    return createTempFolderIn(tmpdir());
  }
}

/**
 * Repeats a call until the controller accepts it, and resolves to false if it never does. If only an answer got lost,
 * the repeated call does no harm.
 */
async function callWithRetries(call: () => Promise<number>): Promise<boolean> {
  const callOnce = async (): Promise<TryResult> => {
    const status = await call();
    return status >= SUCCESS ? DONE : TRY_AGAIN;
  };
  const result = await retry(callOnce, patientRetries);
  return result === DONE;
}

/** Sends a picture to the screen. Resolves to false if the controller doesn't accept it. */
async function sendPicture(
  { library, handle }: NativeDevice<Library>,
  { kind, bytes }: Picture,
  { width, height }: { width: number; height: number },
): Promise<boolean> {
  const tempFolder = await createTempFolder();
  try {
    const file = join(tempFolder, `wallpaper.${kind}`);
    await writeFile(file, bytes);
    return await callWithRetries(() => library.ScreenWallpaperSet(handle, file, width, height));
  } finally {
    // A virus scanner may lock the file for a moment, so deleting it is retried.
    rm(tempFolder, { recursive: true, force: true, maxRetries: 10 }).catch((error) =>
      log.warn('wallpaper folder not removed', error),
    );
  }
}

const success = (messageKey: string, savedPath: string | null = null): WallpaperResult => ({
  success: true,
  messageKey,
  error: null,
  savedPath,
});
const failure = (messageKey: string, error: string | null = null): WallpaperResult => ({
  success: false,
  messageKey,
  error,
  savedPath: null,
});

export function wallpaper({ deviceId, device, editor }: AbilityContext<Library>): Ability {
  /** Returns the controller's address, or an empty text once it's disconnected. */
  function currentMac(): string {
    return editor.deviceRecord?.state.mac ?? '';
  }

  function showOnPages(dataUrl: string): void {
    appStore.dispatch('updateDeviceProperties', { deviceId, wallpaper: dataUrl });
  }

  /** Sends the task's result to the page. If the task rejects, the result is a failure with the text `failureKey`. */
  async function reportResult(task: Promise<WallpaperResult>, failureKey: string): Promise<void> {
    const payload = await task.catch((error: unknown) => failure(failureKey, String(error)));
    log.info('WallpaperUploadResult', deviceId, payload);
    deviceEventEmitter.emit('deviceEventForward', { deviceId, eventName: 'WallpaperUploadResult', payload });
  }

  /** Sends a picture to the screen, and saves it for the next start of the program. */
  async function upload(request: DeviceRequestPayloads['pickAImage']): Promise<WallpaperResult> {
    const picture = request && parsePicture(request.imageData);
    if (!picture) return failure('WallpaperInvalidImage');
    const width = Math.trunc(request.width) || SCREEN_WIDTH;
    const height = Math.trunc(request.height) || SCREEN_HEIGHT;
    // The address is read before the picture is sent, as the controller may be disconnected afterwards.
    const mac = currentMac();
    const isSent = await sendPicture(device, picture, { width, height });
    if (!isSent) return failure('WallpaperUploadFailed');
    showOnPages(dataUrlOf(picture));
    const savedPath = savePicture(mac, picture);
    return success('WallpaperUploadSuccess', savedPath);
  }

  /** Makes the screen show its built-in picture again, and deletes the player's own. */
  async function reset(): Promise<WallpaperResult> {
    // The address is read before the call, as the controller may be disconnected afterwards.
    const mac = currentMac();
    const isReset = await callWithRetries(() => device.library.ScreenWallpaperReset(device.handle));
    if (!isReset) return failure('ResetToDefaultFailed');
    showOnPages(NO_PICTURE);
    deleteSavedPicture(mac);
    return success('ResetToDefaultSuccessfulWithoutIndex');
  }

  return {
    requests: {
      pickAImage: (request) => reportResult(upload(request), 'WallpaperUploadFailed'),
      resetScreenWallpaper: () => reportResult(reset(), 'ResetToDefaultFailed'),
    },
  };
}
