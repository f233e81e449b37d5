/** The one that the program's own pictures have comes first. */
const formats = ['svg', 'png'] as const;
type Format = (typeof formats)[number];

/** By an edition's folder and the file's name. */
const known = new Map<string, Format>();
const keyOf = (folder: string, name: string): string => `static-format-image:${folder}:${name}`;

export const otherFormat = (format: Format): Format => formats.find((other) => other !== format)!;

/** The one that worked the last time. */
export function formatOf(folder: string, name: string): Format {
  const key = keyOf(folder, name);
  const format =
    known.get(key) ?? formats.find((format) => format === localStorage.getItem(key)) ?? formats[0];
  known.set(key, format);
  return format;
}

export function rememberFormat(folder: string, name: string, format: Format): void {
  if (formatOf(folder, name) === format) return;
  const key = keyOf(folder, name);
  known.set(key, format);
  try {
    localStorage.setItem(key, format);
  } catch {
    // It is full, so the next start finds out again.
  }
}

export const addressOf = (folder: string, name: string, format = formatOf(folder, name)): string =>
  `static/devices/${folder}/${name}.${format}`;
