/** What the bench, and unit tests too, put in place of the packages that reach the platform. */
export const standIns: Readonly<Record<string, string>> = {
  electron: 'bench/desktop/index.ts',
  'node-hid': 'bench/controllers/node-hid.ts',
  koffi: 'bench/koffi.ts',
};
