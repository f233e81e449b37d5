import { connectLibraries } from './connect-libraries.ts';

/** Returns the address of a file in the packages that are installed for the program on Windows. */
const packageUrl = (path: string): string => new URL(`../windows/node_modules/${path}`, import.meta.url).href;

/** The addresses of the real packages, by their names. */
export const nativePackageUrls = {
  koffi: packageUrl('koffi/index.js'),
  'node-hid': packageUrl('node-hid/nodehid.js'),
};

connectLibraries();
