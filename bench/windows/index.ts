import { connectLibraries } from './connect-libraries.ts';

const packageUrl = (path: string): string => new URL(`../windows/node_modules/${path}`, import.meta.url).href;

/** The real packages for hardware, as they are installed for Windows. */
export const packages = {
  koffi: packageUrl('koffi/index.js'),
  'node-hid': packageUrl('node-hid/nodehid.js'),
};

connectLibraries();
