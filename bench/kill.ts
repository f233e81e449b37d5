import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ControlRoute } from './control/route.ts';
import { restoreControllers, saveControllers } from './controllers/ports.ts';
import { system } from './desktop/system.ts';

const stateFile = (): string => join(system.userData, 'bench-controllers');

/**
 * Kills this process, so the program has no chance to save anything. Real controllers would keep their state, so the
 * state of the simulated ones is written to a file first.
 */
export const killRoute: ControlRoute = {
  method: 'DELETE',
  pattern: '/program',
  handle() {
    writeFileSync(stateFile(), saveControllers());
    process.kill(process.pid, 'SIGKILL');
  },
};

/** Plugs in the controllers that were connected when the program was killed. */
export function reconnectAfterKill(): void {
  if (!existsSync(stateFile())) return;
  restoreControllers(readFileSync(stateFile()));
  rmSync(stateFile());
}
