import { shallowReadonly, shallowRef } from 'vue';
import { isRecord } from '#common/plain-data.ts';

/** A picture of the player's own that was on the screen, as the address of its data. */
interface RecentPicture {
  id: string;
  src: string;
}

const KEY = 'z8m2-wallpaper-history';
const MOST = 5;

const isPicture = (src: unknown): src is string =>
  /^data:image\/(png|jpeg|bmp);base64,[a-z\d+/=]+$/i.test(String(src));

/** Older versions kept the picture under another name, and gave it no id. */
function pictureIn(entry: unknown): RecentPicture[] {
  if (!isRecord(entry)) return [];
  const src = [entry.src, entry.imageData].find(isPicture);
  return src ? [{ id: typeof entry.id === 'string' ? entry.id : crypto.randomUUID(), src }] : [];
}

function read(): RecentPicture[] {
  try {
    const stored: unknown = JSON.parse(localStorage.getItem(KEY) ?? '[]');
    return Array.isArray(stored) ? stored.flatMap(pictureIn).slice(0, MOST) : [];
  } catch {
    return [];
  }
}

const pictures = shallowRef(read());
/** The newest first. */
export const recentPictures = shallowReadonly(pictures);

function write(list: RecentPicture[]): void {
  pictures.value = list.slice(0, MOST);
  localStorage.setItem(KEY, JSON.stringify(pictures.value));
}

export const addRecent = (src: string): void => write([{ id: crypto.randomUUID(), src }, ...pictures.value]);
export const removeRecent = (id: string): void => write(pictures.value.filter((entry) => entry.id !== id));
