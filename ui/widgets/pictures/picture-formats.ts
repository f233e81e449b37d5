/** The formats that a picture can have. The program's own pictures have the first one. */
const formats = ['svg', 'png'] as const;
type Format = (typeof formats)[number];

const knownFormats = new Map<string, Format>();
/** The key under which the format of a picture is stored. */
const keyOf = (folder: string, name: string): string => `static-format-image:${folder}:${name}`;

export const otherFormat = (format: Format): Format => formats.find((other) => other !== format)!;

/** The format in which a picture was found the last time. */
export function formatOf(folder: string, name: string): Format {
  const key = keyOf(folder, name);
  const format =
    knownFormats.get(key) ?? formats.find((format) => format === localStorage.getItem(key)) ?? formats[0];
  knownFormats.set(key, format);
  return format;
}

export function rememberFormat(folder: string, name: string, format: Format): void {
  if (formatOf(folder, name) === format) return;
  const key = keyOf(folder, name);
  knownFormats.set(key, format);
  try {
    localStorage.setItem(key, format);
  } catch {
    // The storage is full, so the program finds out the format again after its next start.
  }
}

export const addressOf = (folder: string, name: string, format = formatOf(folder, name)): string =>
  `static/devices/${folder}/${name}.${format}`;
