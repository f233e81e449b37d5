/** The packages that reach the platform, and the modules that replace them on the bench and in unit tests. */
export const standIns: Readonly<Record<string, string>> = {
  electron: 'bench/desktop/index.ts',
  'node-hid': 'bench/controllers/node-hid.ts',
  koffi: 'bench/koffi.ts',
};
