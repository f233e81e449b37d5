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
import { retry, forWriting } from '../retry.ts';
import { SUCCESS } from '../library/status.ts';
import type { Ability, AbilityContext } from '../native-model.ts';

interface Picture {
  /** Such as `png`. Also the file's extension. */
  kind: string;
  bytes: Buffer;
}

/** Characters of the data URL. */
const MAX_LENGTH = 8 * 1024 * 1024;
/** Width and height of the controller's screen, in pixels. */
const SCREEN_SIZE = [160, 80] as const;

/** Returns undefined if the bytes are no picture of a known kind. The kind that the data URL names doesn't count. */
function parsePicture(imageData: unknown): Picture | undefined {
  const [, data] = /^data:image\/(?:png|bmp|jpe?g);base64,([a-z\d+/=]+)$/i.exec(String(imageData)) ?? [];
  if (!data || data.length > MAX_LENGTH) return undefined;
  const bytes = Buffer.from(data, 'base64');
  const kind = pictureKind(bytes);
  return kind ? { kind, bytes } : undefined;
}

const dataUrlOf = ({ kind, bytes }: Picture): string =>
  `data:image/${kind};base64,${bytes.toString('base64')}`;

const folder = (): string => join(app.getPath('userData'), 'wallpapers');
/** Older versions of the program kept one file for all controllers. */
const OLD_NAME = 'last-wallpaper';
const nameFor = (mac: string): string => `${OLD_NAME}-${mac}`;
/** Returns the name of the file with its extension. */
const findFile = (name: string): string | undefined =>
  existsSync(folder()) ? readdirSync(folder()).find((file) => parse(file).name === name) : undefined;

/** Gives the file of an older version to the first controller that is connected. Returns the file's new name. */
function renameOldFile(name: string): string | undefined {
  const oldFile = findFile(OLD_NAME);
  const newFile = oldFile && name + extname(oldFile);
  if (newFile) renameSync(join(folder(), oldFile), join(folder(), newFile));
  return newFile;
}

/** The data URL of the last picture that was sent to this controller's screen. Empty if there is none. */
export function lastWallpaper(mac: string): string {
  try {
    const file = findFile(nameFor(mac)) ?? renameOldFile(nameFor(mac));
    return file ? dataUrlOf({ kind: extname(file).slice(1), bytes: readFileSync(join(folder(), file)) }) : '';
  } catch {
    return '';
  }
}

/**
 * Saves the picture that the screen shows, and returns the file's path. An error such as a full disk is only logged,
 * as the controller already has the picture.
 */
function savePicture(mac: string, { kind, bytes }: Picture): string | null {
  try {
    mkdirSync(folder(), { recursive: true });
    const oldFile = findFile(nameFor(mac));
    const file = `${nameFor(mac)}.${kind}`;
    replaceFile(join(folder(), file), bytes);
    if (oldFile && oldFile !== file) rmSync(join(folder(), oldFile));
    return join(folder(), file);
  } catch (error) {
    log.error('saveWallpaperHistory failed', error);
    return null;
  }
}

/** Call when the screen shows its built-in picture again. */
function deletePicture(mac: string): void {
  try {
    const file = findFile(nameFor(mac));
    if (file) rmSync(join(folder(), file));
  } catch (error) {
    log.warn('last wallpaper not removed', error);
  }
}

const createFolderIn = (folder: string): Promise<string> => mkdtemp(join(folder, 'velkora-wallpaper-'));

/**
 * Creates a folder for the file that the library reads. It's in the public folder if possible: the library only
 * understands paths in the system's old encoding, which lacks characters of some users' names.
 */
async function createSharedFolder(): Promise<string> {
  try {
    return await createFolderIn(process.env.PUBLIC || tmpdir());
  } catch (error) {
    log.warn('create public wallpaper dir failed, fallback to os tmp', error);
    return createFolderIn(tmpdir());
  }
}

/** Retries a call until it succeeds. If only its answer gets lost, the screen gets the same picture once more. */
const retryUntilSuccess = async (call: () => Promise<number>): Promise<boolean> =>
  (await retry(async () => (await call()) >= SUCCESS || null, forWriting)) !== null;

async function sendPicture(
  library: Library,
  { kind, bytes }: Picture,
  size: readonly number[],
): Promise<boolean> {
  const tempFolder = await createSharedFolder();
  try {
    const file = join(tempFolder, `wallpaper.${kind}`);
    await writeFile(file, bytes);
    const [width, height] = size as [number, number];
    return await retryUntilSuccess(() => library.ScreenWallpaperSet(0, file, width, height));
  } finally {
    // A virus scanner may lock the file for a moment. The screen has the picture all the same.
    rm(tempFolder, { recursive: true, force: true, maxRetries: 10 }).catch((error) =>
      log.warn('wallpaper folder not removed', error),
    );
  }
}

const failure = (messageKey: string, error: string | null = null): WallpaperResult => ({
  success: false,
  messageKey,
  error,
  savedPath: null,
});

export function wallpaper({
  deviceId,
  device: { library, handle },
  editor,
}: AbilityContext<Library>): Ability {
  const currentMac = (): string => editor.record?.state.mac ?? '';
  const showOnPages = (dataUrl: string): void =>
    appStore.dispatch('updateDeviceProperties', { deviceId, wallpaper: dataUrl });

  /** Sends the result to the page. If the task rejects, that is a failure with this text. */
  const reportResult = async (result: Promise<WallpaperResult>, failureKey: string): Promise<void> => {
    const payload = await result.catch((error: unknown) => failure(failureKey, String(error)));
    log.info('WallpaperUploadResult', deviceId, payload);
    deviceEventEmitter.emit('deviceEventForward', { deviceId, eventName: 'WallpaperUploadResult', payload });
  };

  async function upload(request: DeviceRequestPayloads['pickAImage']): Promise<WallpaperResult> {
    const picture = parsePicture(request?.imageData);
    if (!picture) return failure('WallpaperInvalidImage');
    const size = [request.width, request.height].map(
      (length, index) => Math.trunc(length) || SCREEN_SIZE[index]!,
    );
    const mac = currentMac();
    if (!(await sendPicture(library, picture, size))) return failure('WallpaperUploadFailed');
    showOnPages(dataUrlOf(picture));
    const savedPath = savePicture(mac, picture);
    return { success: true, messageKey: 'WallpaperUploadSuccess', error: null, savedPath };
  }

  async function reset(): Promise<WallpaperResult> {
    const mac = currentMac();
    if (!(await retryUntilSuccess(() => library.ScreenWallpaperReset(handle))))
      return failure('ResetToDefaultFailed');
    showOnPages('');
    deletePicture(mac);
    const messageKey = 'ResetToDefaultSuccessfulWithoutIndex';
    return { success: true, messageKey, error: null, savedPath: null };
  }

  return {
    requests: {
      pickAImage: (request) => reportResult(upload(request), 'WallpaperUploadFailed'),
      resetScreenWallpaper: () => reportResult(reset(), 'ResetToDefaultFailed'),
    },
  };
}
