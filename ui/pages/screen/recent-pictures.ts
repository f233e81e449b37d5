import { shallowReadonly, shallowRef } from 'vue';
import { isRecord } from '#common/plain-data.ts';

/** A picture of the player's own that has been uploaded to the controller's screen. */
interface RecentPicture {
  id: string;
  /** The picture itself, as a data URL. */
  src: string;
}

const STORAGE_KEY = 'z8m2-wallpaper-history';
const MAX_PICTURES = 5;

const isPicture = (src: unknown): src is string =>
  /^data:image\/(png|jpeg|bmp);base64,[a-z\d+/=]+$/i.test(String(src));

/** Older versions kept the picture under another name, and gave it no id. */
function pictureIn(entry: unknown): RecentPicture[] {
  if (!isRecord(entry)) return [];
  const src = [entry.src, entry.imageData].find(isPicture);
  return src ? [{ id: typeof entry.id === 'string' ? entry.id : crypto.randomUUID(), src }] : [];
}

function readStored(): RecentPicture[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? '[]');
    return Array.isArray(stored) ? stored.flatMap(pictureIn).slice(0, MAX_PICTURES) : [];
  } catch {
    return [];
  }
}

const pictures = shallowRef(readStored());
/** The newest first. */
export const recentPictures = shallowReadonly(pictures);

function save(list: RecentPicture[]): void {
  pictures.value = list.slice(0, MAX_PICTURES);
  localStorage.setItem(STORAGE_KEY, JSON.stringify(pictures.value));
}

export const addRecent = (src: string): void => save([{ id: crypto.randomUUID(), src }, ...pictures.value]);
export const removeRecent = (id: string): void => save(pictures.value.filter((picture) => picture.id !== id));
