import { homedir } from 'node:os';
import { join } from 'node:path';
import { manifest } from '../shared/project.ts';

/** Where Electron keeps the program's data too. */
export function dataFolder({ platform, env } = process): string {
  const home = homedir();
  if (platform === 'win32') return join(env.APPDATA ?? join(home, 'AppData/Roaming'), manifest.name);
  if (platform === 'darwin') return join(home, 'Library/Application Support', manifest.name);
  return join(env.XDG_CONFIG_HOME || join(home, '.config'), manifest.name);
}
