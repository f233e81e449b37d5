/** Numbers with dots between them, and perhaps letters at the end: 1.10, 0250917A. */
const NUMBERED_VERSION = /^(\d+(?:\.\d+)*)([A-Za-z]*)$/;
/** Some controllers report their version as bytes, which are written in hexadecimal: 118a is newer than 1189. */
const HEX_VERSION = /^([\da-f]{2})+$/i;

export const isVersion = (value: unknown): value is string =>
  typeof value === 'string' && (NUMBERED_VERSION.test(value) || HEX_VERSION.test(value));

/** True if the candidate is newer. Texts that are no versions, such as 1.2-beta, are neither newer nor older. */
export function hasUpdate(current: string | null | undefined, candidate: string | null | undefined): boolean {
  const haveSameLength = current?.length === candidate?.length;
  if (current && candidate && haveSameLength && HEX_VERSION.test(current) && HEX_VERSION.test(candidate))
    return current.toLowerCase() < candidate.toLowerCase();
  const [, currentNumbers, currentLetters] = NUMBERED_VERSION.exec(current ?? '') ?? [];
  const [, candidateNumbers, candidateLetters] = NUMBERED_VERSION.exec(candidate ?? '') ?? [];
  if (currentNumbers === undefined || candidateNumbers === undefined) return false;
  const currentParts = currentNumbers.split('.').map(Number);
  const candidateParts = candidateNumbers.split('.').map(Number);
  for (let index = 0; index < Math.max(currentParts.length, candidateParts.length); index++) {
    const difference = (candidateParts[index] ?? 0) - (currentParts[index] ?? 0);
    if (difference !== 0) return difference > 0;
  }
  return currentLetters! < candidateLetters!;
}

/** Turns the release number of a USB device into a version, from its first three digits: 0x0100 is 1.0.0. */
export function convertBCDToVersionStr(release: number): string {
  const [major = '', minor = '', patch = ''] = release.toString(16);
  return `${major}.${minor}.${patch}`;
}
