import { readFile, stat } from 'node:fs/promises';
import type { FileFilter } from 'electron';
import type { Profile } from '#common/records/profile.ts';
import { chooseFile, chooseSavePath } from '../support/choose-file.ts';
import { decryptWithPassword, encryptWithPassword } from '../support/password-cipher.ts';
import { replaceFile } from '../support/replace-file.ts';
import { makerConstants } from '../support/maker-constants.ts';
import { profileResolverV6 } from './families/v6.ts';

/** The largest profile file that is read, in bytes. No profile is nearly as large. */
const MAX_FILE_SIZE = 64 * 1024;

const createFilters = (profileFiles: string): FileFilter[] => [
  { name: profileFiles, extensions: ['profile'] },
  { name: 'All Files', extensions: ['*'] },
];
/** The dialogs for exporting and importing write the name of profile files differently. */
const exportFilters = createFilters('Profile files');
const importFilters = createFilters('Profile Files');

const isByte = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) >= 0 && Number(value) <= 255;
const isByteList = (value: unknown): value is number[] => Array.isArray(value) && value.every(isByte);

/** Exports and imports profiles of a V6 as encrypted files. */
export const profileFileUtils = {
  /** Saves an image to a file that the player chooses. Resolves to false if the player cancels. */
  async exportProfile(image: readonly number[]): Promise<boolean> {
    const path = await chooseSavePath(exportFilters);
    if (!path) return false;
    replaceFile(path, encryptWithPassword(JSON.stringify(image), makerConstants.profileFilePassword));
    return true;
  },

  /**
   * Reads a profile from a file that the player chooses. Resolves to undefined if the player cancels, and rejects if
   * the file holds no profile of a V6.
   */
  async importProfile(): Promise<Partial<Profile> | undefined> {
    const path = await chooseFile(importFilters);
    if (!path) return undefined;
    if ((await stat(path)).size > MAX_FILE_SIZE) throw new Error(`Too large for a profile: ${path}`);
    const encryptedText = (await readFile(path, 'utf8')).trim();
    const image: unknown = JSON.parse(decryptWithPassword(encryptedText, makerConstants.profileFilePassword));
    const profile = isByteList(image) ? profileResolverV6.fromBytes(image) : undefined;
    // For an image of the wrong length, `fromBytes` returns an empty object.
    if (!profile?.KeyProfiles) throw new Error(`No profile in ${path}`);
    return profile;
  },
};
