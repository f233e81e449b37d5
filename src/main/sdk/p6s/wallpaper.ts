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
import type { Library } from '../build2/places.ts';
import { insist, storing } from '../insist.ts';
import { SUCCESS } from '../library/status.ts';
import type { Ability, Served } from '../native-model.ts';

interface Picture {
  kind: string;
  bytes: Buffer;
}

const LARGEST = 8 * 1024 * 1024;
/** Of the controller's screen. */
const SCREEN = [160, 80] as const;

/** Nothing when it is no such picture, whatever it calls itself. */
function pictureIn(imageData: unknown): Picture | undefined {
  const [, data] = /^data:image\/(?:png|bmp|jpe?g);base64,([a-z\d+/=]+)$/i.exec(String(imageData)) ?? [];
  if (!data || data.length > LARGEST) return undefined;
  const bytes = Buffer.from(data, 'base64');
  const kind = pictureKind(bytes);
  return kind ? { kind, bytes } : undefined;
}

const addressOf = ({ kind, bytes }: Picture): string =>
  `data:image/${kind};base64,${bytes.toString('base64')}`;

const folder = (): string => join(app.getPath('userData'), 'wallpapers');
const OLD_NAME = 'last-wallpaper';
const nameFor = (mac: string): string => `${OLD_NAME}-${mac}`;
const find = (name: string): string | undefined =>
  existsSync(folder()) ? readdirSync(folder()).find((file) => parse(file).name === name) : undefined;

/** Older versions kept one for all controllers. The first that comes has it. */
function adopt(name: string): string | undefined {
  const old = find(OLD_NAME);
  const own = old && name + extname(old);
  if (own) renameSync(join(folder(), old), join(folder(), own));
  return own;
}

/** The picture that this controller's screen took last, as the address of its data. Empty when there is none. */
export function lastWallpaper(mac: string): string {
  try {
    const file = find(nameFor(mac)) ?? adopt(nameFor(mac));
    return file ? addressOf({ kind: extname(file).slice(1), bytes: readFileSync(join(folder(), file)) }) : '';
  } catch {
    return '';
  }
}

/** The screen has taken it already, so a full disk is no reason to tell of a failure. */
function keep(mac: string, { kind, bytes }: Picture): string | null {
  try {
    mkdirSync(folder(), { recursive: true });
    const before = find(nameFor(mac));
    const file = `${nameFor(mac)}.${kind}`;
    replaceFile(join(folder(), file), bytes);
    if (before && before !== file) rmSync(join(folder(), before));
    return join(folder(), file);
  } catch (error) {
    log.error('saveWallpaperHistory failed', error);
    return null;
  }
}

/** The screen shows a picture of its own again. */
function forget(mac: string): void {
  try {
    const file = find(nameFor(mac));
    if (file) rmSync(join(folder(), file));
  } catch (error) {
    log.warn('last wallpaper not removed', error);
  }
}

const newFolderIn = (folder: string): Promise<string> => mkdtemp(join(folder, 'velkora-wallpaper-'));

/** The library reads paths in the system's old encoding, which can't hold every user's name. */
async function makeFolder(): Promise<string> {
  try {
    return await newFolderIn(process.env.PUBLIC || tmpdir());
  } catch (error) {
    log.warn('create public wallpaper dir failed, fallback to os tmp', error);
    return newFolderIn(tmpdir());
  }
}

/** It may arrive twice: the screen then shows the same. */
const isTaken = async (set: () => Promise<number>): Promise<boolean> =>
  (await insist(async () => (await set()) >= SUCCESS || null, storing)) !== null;

async function send(library: Library, { kind, bytes }: Picture, size: readonly number[]): Promise<boolean> {
  const place = await makeFolder();
  try {
    const file = join(place, `wallpaper.${kind}`);
    await writeFile(file, bytes);
    const [width, height] = size as [number, number];
    return await isTaken(() => library.ScreenWallpaperSet(0, file, width, height));
  } finally {
    // A virus scanner may hold the file for a moment, which is no failure of the screen's.
    rm(place, { recursive: true, force: true, maxRetries: 10 }).catch((error) =>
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

export function wallpaper({ deviceId, device: { library, handle }, editor }: Served<Library>): Ability {
  const macOf = (): string => editor.record?.state.mac ?? '';
  const show = (picture: string): void =>
    appStore.dispatch('updateDeviceProperties', { deviceId, wallpaper: picture });

  const answer = async (result: Promise<WallpaperResult>, failed: string): Promise<void> => {
    const payload = await result.catch((error: unknown) => failure(failed, String(error)));
    log.info('WallpaperUploadResult', deviceId, payload);
    deviceEventEmitter.emit('deviceEventForward', { deviceId, eventName: 'WallpaperUploadResult', payload });
  };

  async function upload(request: DeviceRequestPayloads['pickAImage']): Promise<WallpaperResult> {
    const picture = pictureIn(request?.imageData);
    if (!picture) return failure('WallpaperInvalidImage');
    const size = [request.width, request.height].map((wish, index) => Math.trunc(wish) || SCREEN[index]!);
    const mac = macOf();
    if (!(await send(library, picture, size))) return failure('WallpaperUploadFailed');
    show(addressOf(picture));
    const savedPath = keep(mac, picture);
    return { success: true, messageKey: 'WallpaperUploadSuccess', error: null, savedPath };
  }

  async function reset(): Promise<WallpaperResult> {
    const mac = macOf();
    if (!(await isTaken(() => library.ScreenWallpaperReset(handle)))) return failure('ResetToDefaultFailed');
    show('');
    forget(mac);
    const messageKey = 'ResetToDefaultSuccessfulWithoutIndex';
    return { success: true, messageKey, error: null, savedPath: null };
  }

  return {
    requests: {
      pickAImage: (request) => answer(upload(request), 'WallpaperUploadFailed'),
      resetScreenWallpaper: () => answer(reset(), 'ResetToDefaultFailed'),
    },
  };
}
