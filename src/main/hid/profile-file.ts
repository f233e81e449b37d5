import { readFile, stat } from 'node:fs/promises';
import type { FileFilter } from 'electron';
import type { Profile } from '#common/records/profile.ts';
import { chooseFile, chooseTarget } from '../support/choose-file.ts';
import { decryptWithPassword, encryptWithPassword } from '../support/password-cipher.ts';
import { replaceFile } from '../support/replace-file.ts';
import { settings } from '../support/settings.ts';
import { profileResolverV6 } from './families/v6.ts';

/** Far above any profile. */
const LARGEST_FILE = 64 * 1024;

const filters = (name: string): FileFilter[] => [
  { name, extensions: ['profile'] },
  { name: 'All Files', extensions: ['*'] },
];

const isByte = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) >= 0 && Number(value) <= 255;

/** Keeps the profiles of a V6 as files. */
export const profileFileUtils = {
  /** Writes the image of a slot where the user wants it. False when the user doesn't. */
  async exportProfile(image: readonly number[]): Promise<boolean> {
    const path = await chooseTarget(filters('Profile files'));
    if (!path) return false;
    replaceFile(path, encryptWithPassword(JSON.stringify(image), settings.profileFilePassword));
    return true;
  },

  /** Nothing when the user picks no file. Rejects when the file holds no such profile. */
  async importProfile(): Promise<Partial<Profile> | undefined> {
    const path = await chooseFile(filters('Profile Files'));
    if (!path) return undefined;
    if ((await stat(path)).size > LARGEST_FILE) throw new Error(`Too large for a profile: ${path}`);
    const text = decryptWithPassword((await readFile(path, 'utf8')).trim(), settings.profileFilePassword);
    const image: unknown = JSON.parse(text);
    const profile = Array.isArray(image) && image.every(isByte) ? profileResolverV6.fromBytes(image) : {};
    if (!profile.KeyProfiles) throw new Error(`No profile in ${path}`);
    return profile;
  },
};
