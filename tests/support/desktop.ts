import type { WindowStatus } from '../../bench/desktop/window-status.ts';
import type { Program } from './program.ts';

/** How the program's window stands on the simulated desktop. */
export const windowStatus = async ({ control }: Program): Promise<WindowStatus> =>
  (await control<{ window: WindowStatus }>('/desktop')).window;

/** What a user does to the window from outside. */
export const changeWindow = ({ control }: Program, change: Partial<WindowStatus>): Promise<unknown> =>
  control('/desktop/window', change);
