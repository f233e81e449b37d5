import { readFile, stat } from 'node:fs/promises';
import type { FileFilter } from 'electron';
import type { Profile } from '#common/records/profile.ts';
import { chooseFile, chooseSavePath } from '../support/choose-file.ts';
import { decryptWithPassword, encryptWithPassword } from '../support/password-cipher.ts';
import { replaceFile } from '../support/replace-file.ts';
import { settings } from '../support/settings.ts';
import { profileResolverV6 } from './families/v6.ts';

/** In bytes. No profile is nearly as large. */
const MAX_FILE_SIZE = 64 * 1024;

const filters = (name: string): FileFilter[] => [
  { name, extensions: ['profile'] },
  { name: 'All Files', extensions: ['*'] },
];

const isByte = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) >= 0 && Number(value) <= 255;

/** Exports and imports profiles of a V6 as encrypted files. */
export const profileFileUtils = {
  /** Writes the image of a slot to a file that the user chooses. Resolves to false if the user cancels. */
  async exportProfile(image: readonly number[]): Promise<boolean> {
    const path = await chooseSavePath(filters('Profile files'));
    if (!path) return false;
    replaceFile(path, encryptWithPassword(JSON.stringify(image), settings.profileFilePassword));
    return true;
  },

  /** Resolves to undefined if the user chooses no file. Rejects if the file holds no profile of a V6. */
  async importProfile(): Promise<Partial<Profile> | undefined> {
    const path = await chooseFile(filters('Profile Files'));
    if (!path) return undefined;
    if ((await stat(path)).size > MAX_FILE_SIZE) throw new Error(`Too large for a profile: ${path}`);
    const text = decryptWithPassword((await readFile(path, 'utf8')).trim(), settings.profileFilePassword);
    const image: unknown = JSON.parse(text);
    const profile = Array.isArray(image) && image.every(isByte) ? profileResolverV6.fromBytes(image) : {};
    if (!profile.KeyProfiles) throw new Error(`No profile in ${path}`);
    return profile;
  },
};
