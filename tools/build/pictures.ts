import { cpSync, existsSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { appFolder, inProject } from '../shared/project.ts';

export async function copyPictures(): Promise<void> {
  const target = join(appFolder, 'static');
  rmSync(target, { recursive: true, force: true });
  if (existsSync(inProject('static'))) cpSync(inProject('static'), target, { recursive: true });
}
