import type { Stats } from 'node:fs';
import { FileMatcher } from 'app-builder-lib/out/fileMatcher.js';
import { getConfig, validateConfiguration } from 'app-builder-lib/out/util/config/config.js';
import { DebugLogger } from 'builder-util';
import { expect, it } from 'vitest';
import { inProject, root } from '../shared/project.ts';
import { parts } from './parts.ts';

const settings = await getConfig(root, null, null);

it('is accepted by the builder', () => validateConfiguration(settings, new DebugLogger(false)));

it('packs what the build writes, except for the bench', () => {
  const [{ filter }] = settings.files as [{ filter: string[] }];
  const isPacked = new FileMatcher(root, root, String, filter).createFilter();
  const file = { isFile: () => true, isDirectory: () => false } as Stats;
  for (const { output, platform } of parts)
    expect(isPacked(inProject('dist/app', output), file), output).toBe(platform !== 'bench');
});
