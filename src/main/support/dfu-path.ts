import { dirname, join } from 'node:path';
import { app } from 'electron';

/** Returns a path in the folder `dfu`, which has native libraries, firmware packages, and scripts that flash them. */
export const getDfuPath = (fileName: string): string => join(dirname(app.getAppPath()), 'dfu', fileName);
