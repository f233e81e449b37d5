/** What replaces the packages for Electron, controllers and Windows, on the bench and in unit tests. */
export const standIns: Readonly<Record<string, string>> = {
  electron: 'bench/desktop/index.ts',
  'node-hid': 'bench/controllers/node-hid.ts',
  koffi: 'bench/koffi.ts',
};
