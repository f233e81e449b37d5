const VERSION = /^(\d+(?:\.\d+)*)([A-Za-z]*)$/;
/** The bytes of some controllers' versions, written out: letters are digits there, and 118a follows 1189. */
const BYTES = /^([\da-f]{2})+$/i;

export const isVersion = (value: unknown): value is string =>
  typeof value === 'string' && (VERSION.test(value) || BYTES.test(value));

/** True when the candidate is newer. What is no version, such as 1.2-beta, is neither newer nor older. */
export function hasUpdate(current: string | null | undefined, candidate: string | null | undefined): boolean {
  if (current && current.length === candidate?.length && BYTES.test(current) && BYTES.test(candidate))
    return current.toLowerCase() < candidate.toLowerCase();
  const [, heldNumbers, heldLetters] = VERSION.exec(current ?? '') ?? [];
  const [, newNumbers, newLetters] = VERSION.exec(candidate ?? '') ?? [];
  if (heldNumbers === undefined || newNumbers === undefined) return false;
  const held = heldNumbers.split('.').map(Number);
  const offered = newNumbers.split('.').map(Number);
  for (let group = 0; group < Math.max(held.length, offered.length); group++) {
    const step = (offered[group] ?? 0) - (held[group] ?? 0);
    if (step !== 0) return step > 0;
  }
  return heldLetters! < newLetters!;
}

/** A USB release number's first three digits: 0x0100 is 1.0.0. */
export function convertBCDToVersionStr(release: number): string {
  const [major = '', minor = '', patch = ''] = release.toString(16);
  return `${major}.${minor}.${patch}`;
}
