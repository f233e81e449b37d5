import { connectLibraries } from './connect-libraries.ts';

/** Those that the program has on Windows. */
export const packages = {
  koffi: new URL('../windows/node_modules/koffi/index.js', import.meta.url).href,
};

connectLibraries();
