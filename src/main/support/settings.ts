/** Values of this maker that nothing in the program derives. */
export const settings = {
  usbVendorId: 0x7a1e,
  /** Holds a folder for each release. */
  releaseHost: 'https://releases.velkora.example/connect/',
  /** Takes logs for support. */
  logService: 'https://support.velkora.example',
  /** Lets anybody leave something there, and nobody read it. */
  logServiceKey: 'velkora-connect-anonymous',
  /** Remote folder with firmware settings. */
  firmwareHost: 'https://releases.velkora.example/firmware/',
  /** Manual page that shows how a Z9Pro is updated. */
  z9ProManual: 'https://www.velkora.example/manuals/z9pro/update',
  /** Copied profiles start with the first; texts with any of them can be pasted. */
  clipboardPrefixes: ['VELKORA:'],
  /** The same in every installation, so that one can paste what another copied. */
  clipboardPassword: 'WOLBT',
  /** Files that are already around were written with it. */
  profileFilePassword: 'QRV7395',
} as const;
