import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ControlRoute } from './control/route.ts';
import { restoreControllers, serializeControllers } from './controllers/ports.ts';
import { system } from './desktop/system.ts';

/** The path of the file that passes the simulated controllers on to the next process with the same data folder. */
const stateFile = (): string => join(system.userData, 'bench-controllers');

/** Kills the program together with the bench. The simulated controllers are saved first, as real ones would live on. */
export const killRoute: ControlRoute = {
  method: 'DELETE',
  pattern: '/program',
  handle() {
    writeFileSync(stateFile(), serializeControllers());
    process.kill(process.pid, 'SIGKILL');
  },
};

/** Plugs in the controllers that were connected when `killRoute` ended the previous process, in the same state. */
export function reconnectControllersAfterKill(): void {
  if (!existsSync(stateFile())) return;
  restoreControllers(readFileSync(stateFile()));
  rmSync(stateFile());
}
