import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { GPUFeatureStatus } from 'electron';

/** What the system tells the program. The bench's arguments fill it in before the program starts. */
export const system = {
  /** Where an installation has the program's archive, and what lies beside it. */
  resources: '',
  /** The program's own. */
  manifest: { name: '', version: '' },
  userData: join(tmpdir(), 'velkora-bench'),
  locale: 'en-US',
  /** Whether windows are real ones, in the system's Chromium. */
  hasBrowser: false,
  gpu: { gpu_compositing: 'disabled_software', webgl: 'disabled_off' } as GPUFeatureStatus,
  /** Once the program's own modules have run. */
  isReady: false,
};

export function demandReady(what: string): void {
  if (!system.isReady) throw new Error(`${what} cannot be used before the app is ready`);
}
