import type { WindowStatus } from '../../bench/desktop/window-status.ts';
import type { Program } from './program.ts';

/** The place and the state of the program's window on the simulated desktop. */
export const windowStatus = async ({ control }: Program): Promise<WindowStatus> =>
  (await control<{ window: WindowStatus }>('/desktop')).window;

/** Changes the window as the user or the system can do it, not the program. */
export const changeWindow = ({ control }: Program, change: Partial<WindowStatus>): Promise<unknown> =>
  control('/desktop/window', change);
