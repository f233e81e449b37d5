import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ControlRoute } from './control/route.ts';
import { packUp, unpack } from './controllers/ports.ts';
import { system } from './desktop/system.ts';

const file = (): string => join(system.userData, 'bench-controllers');

/** Gives the program no chance to save. Its controllers outlive it, though they are in the same process. */
export const killRoute: ControlRoute = {
  method: 'DELETE',
  pattern: '/program',
  handle() {
    writeFileSync(file(), packUp());
    process.kill(process.pid, 'SIGKILL');
  },
};

/** Plugs in the controllers of a program that was killed. */
export function bringBack(): void {
  if (!existsSync(file())) return;
  unpack(readFileSync(file()));
  rmSync(file());
}
