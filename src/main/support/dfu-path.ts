import { dirname, join } from 'node:path';
import { app } from 'electron';

/** Where a release keeps the native libraries, worker scripts and firmware packages. */
export const getDfuPath = (fileName: string): string => join(dirname(app.getAppPath()), 'dfu', fileName);
