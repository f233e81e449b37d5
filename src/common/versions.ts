const NUMBERED_VERSION = /^(\d+(?:\.\d+)*)([A-Za-z]*)$/;
const HEX_VERSION = /^([\da-f]{2})+$/i;

/** True for numbers with dots, which letters can follow (1.10, 0250917A), and for hexadecimal bytes (1a8c). */
export const isVersion = (value: unknown): value is string =>
  typeof value === 'string' && (NUMBERED_VERSION.test(value) || HEX_VERSION.test(value));

/** Positive if the first version is higher than the other: 1.10 is above 1.9. Missing parts count as 0. */
function compareParts(version: string, otherVersion: string): number {
  const parts = version.split('.').map(Number);
  const otherParts = otherVersion.split('.').map(Number);
  for (let index = 0; index < Math.max(parts.length, otherParts.length); index++) {
    const difference = (parts[index] ?? 0) - (otherParts[index] ?? 0);
    if (difference !== 0) return difference;
  }
  return 0;
}

/** True for hexadecimal versions such as 1189 and 118a, and for dates with a letter, such as 0250917A and 0250917B. */
const sortLikeTexts = (version: string, otherVersion: string): boolean =>
  version.length === otherVersion.length && HEX_VERSION.test(version) && HEX_VERSION.test(otherVersion);

/** True if the candidate is newer. False if a version is missing, or isn't one by `isVersion`, such as 1.2-beta. */
export function hasUpdate(current: string | null | undefined, candidate: string | null | undefined): boolean {
  if (!current || !candidate) return false;
  if (sortLikeTexts(current, candidate)) return candidate.toLowerCase() > current.toLowerCase();
  const currentMatch = NUMBERED_VERSION.exec(current);
  const candidateMatch = NUMBERED_VERSION.exec(candidate);
  if (!currentMatch || !candidateMatch) return false;
  const [, currentNumbers = '', currentLetters = ''] = currentMatch;
  const [, candidateNumbers = '', candidateLetters = ''] = candidateMatch;
  const difference = compareParts(candidateNumbers, currentNumbers);
  if (difference !== 0) return difference > 0;
  return candidateLetters > currentLetters;
}

/** Converts the release number of a USB device to a version. Each hexadecimal digit is a part: 0x0100 is 1.0.0. */
export function convertBCDToVersionStr(release: number): string {
  const [major = '', minor = '', patch = ''] = release.toString(16);
  return `${major}.${minor}.${patch}`;
}
