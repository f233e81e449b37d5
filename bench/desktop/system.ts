import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { GPUFeatureStatus } from 'electron';

/** What the program learns about the system. `main.ts` sets most of this before the program starts. */
export const system = {
  /** The folder of an installation that has the program's archive. */
  resources: '',
  /** From the program's package.json. */
  manifest: { name: '', version: '' },
  userData: join(tmpdir(), 'velkora-bench'),
  locale: 'en-US',
  /** Whether the bench shows the program's window in the system's Chromium. */
  hasBrowser: false,
  /** What the graphics card can do, as Electron reports it. */
  gpu: { gpu_compositing: 'disabled_software', webgl: 'disabled_off' } as GPUFeatureStatus,
  /** True once the program's own modules have run. */
  isReady: false,
};

/** Like Electron, throws if the program uses a feature before the event `ready`. */
export function throwIfTooEarly(feature: string): void {
  if (!system.isReady) throw new Error(`${feature} cannot be used before the app is ready`);
}
