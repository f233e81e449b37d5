import { shallowReadonly, shallowRef } from 'vue';
import { isPlainObject } from '#common/plain-data.ts';

interface RecentPicture {
  id: string;
  /** The picture as a data URL. */
  src: string;
}

const STORAGE_KEY = 'z8m2-wallpaper-history';
const MAX_PICTURES = 5;

function isPictureUrl(src: unknown): src is string {
  return /^data:image\/(png|jpeg|bmp);base64,[a-z\d+/=]+$/i.test(String(src));
}

/** Reads a stored entry. Undefined if it's invalid. Older versions stored `imageData` instead of `src`, and no id. */
function pictureOf(entry: unknown): RecentPicture | undefined {
  if (!isPlainObject(entry)) return undefined;
  const src = [entry.src, entry.imageData].find(isPictureUrl);
  if (!src) return undefined;
  const id = typeof entry.id === 'string' ? entry.id : crypto.randomUUID();
  return { id, src };
}

function readStoredPictures(): RecentPicture[] {
  try {
    const entries: unknown = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '[]');
    if (!Array.isArray(entries)) return [];
    const storedPictures = entries.map(pictureOf).filter((picture) => picture !== undefined);
    return storedPictures.slice(0, MAX_PICTURES);
  } catch {
    return [];
  }
}

const pictures = shallowRef(readStoredPictures());
/** The pictures that the player has chosen from files and uploaded, the newest first. */
export const recentPictures = shallowReadonly(pictures);

function storePictures(newPictures: RecentPicture[]): void {
  pictures.value = newPictures.slice(0, MAX_PICTURES);
  localStorage.setItem(STORAGE_KEY, JSON.stringify(pictures.value));
}

export function addRecent(src: string): void {
  storePictures([{ id: crypto.randomUUID(), src }, ...pictures.value]);
}

export function removeRecent(id: string): void {
  storePictures(pictures.value.filter((picture) => picture.id !== id));
}
