/** Values of this maker that nothing in the program derives. */
export const settings = {
  usbVendorId: 0x7a1e,
  /** Holds a folder for each release. */
  releaseHost: 'https://releases.velkora.example/connect/',
  /** Remote folder with firmware settings. */
  firmwareHost: 'https://releases.velkora.example/firmware/',
  /** Manual page that shows how a Z9Pro is updated. */
  z9ProManual: 'https://www.velkora.example/manuals/z9pro/update',
} as const;
