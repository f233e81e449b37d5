import { dirname, join } from 'node:path';
import { app } from 'electron';

/** The path of a file that is shipped beside the program: a native library, worker script or firmware package. */
export const getDfuPath = (fileName: string): string => join(dirname(app.getAppPath()), 'dfu', fileName);
