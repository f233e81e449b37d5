import { connectLibraries } from './connect-libraries.ts';

const packageAt = (path: string): string => new URL(`../windows/node_modules/${path}`, import.meta.url).href;

/** Those that the program has on Windows. */
export const packages = {
  koffi: packageAt('koffi/index.js'),
  'node-hid': packageAt('node-hid/nodehid.js'),
};

connectLibraries();
