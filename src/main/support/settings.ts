/** The maker's own addresses, ids and passwords. */
export const settings = {
  usbVendorId: 0x7a1e,
  /** Has a folder for each release of the program. */
  releaseHost: 'https://releases.velkora.example/connect/',
  /** Receives the logs that users send to support. */
  logService: 'https://support.velkora.example',
  /** Only allows to upload logs, not to read them. So it can be part of the program. */
  logServiceKey: 'velkora-connect-anonymous',
  /** The folder with the firmware settings. */
  firmwareHost: 'https://releases.velkora.example/firmware/',
  /** The page of the manual that shows how to update a Z9Pro. */
  z9ProManual: 'https://www.velkora.example/manuals/z9pro/update',
  /** Copied profiles begin with the first prefix. Texts with any of them can be pasted. */
  clipboardPrefixes: ['VELKORA:'],
  /** The same in every installation, so that players can paste the profiles of others. */
  clipboardPassword: 'WOLBT',
  /** Players have files that are encrypted with this password. */
  profileFilePassword: 'QRV7395',
} as const;
