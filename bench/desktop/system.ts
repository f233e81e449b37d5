import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { GPUFeatureStatus } from 'electron';

/**
 * What the program learns about the system and its installation. The bench's arguments set it before the program
 * starts.
 */
export const system = {
  /** The folder that holds the program's archive in an installation, and the files beside it. */
  resources: '',
  /** Name and version from the program's package.json. */
  manifest: { name: '', version: '' },
  userData: join(tmpdir(), 'velkora-bench'),
  locale: 'en-US',
  /** Whether the bench opens the program's window in the system's Chromium. */
  hasBrowser: false,
  gpu: { gpu_compositing: 'disabled_software', webgl: 'disabled_off' } as GPUFeatureStatus,
  /** True once the program's own modules have run. */
  isReady: false,
};

export function requireReady(feature: string): void {
  if (!system.isReady) throw new Error(`${feature} cannot be used before the app is ready`);
}
