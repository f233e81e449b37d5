// A picture can be an SVG or a PNG, and its name doesn't tell which. So the program tries both formats, and remembers
// which one has worked.

type Format = 'svg' | 'png';

/** The formats that are already known. This saves reading the browser's storage again for each picture. */
const knownFormats = new Map<string, Format>();
const storageKeyOf = (folder: string, name: string): string => `static-format-image:${folder}:${name}`;

export const otherFormat = (format: Format): Format => (format === 'svg' ? 'png' : 'svg');

/** The format to try first: that in which this picture was last found, even before a restart, or else SVG. */
export function formatOf(folder: string, name: string): Format {
  const key = storageKeyOf(folder, name);
  const knownFormat = knownFormats.get(key);
  if (knownFormat) return knownFormat;
  const storedFormat = localStorage.getItem(key) === 'png' ? 'png' : 'svg';
  knownFormats.set(key, storedFormat);
  return storedFormat;
}

export function rememberFormat(folder: string, name: string, format: Format): void {
  if (formatOf(folder, name) === format) return;
  const key = storageKeyOf(folder, name);
  knownFormats.set(key, format);
  try {
    localStorage.setItem(key, format);
  } catch {
    // The storage is full. After a restart, the program has to find out the format again.
  }
}

export const addressOf = (folder: string, name: string, format = formatOf(folder, name)): string =>
  `static/devices/${folder}/${name}.${format}`;
