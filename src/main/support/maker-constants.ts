/** Addresses, ids and passwords that belong to the maker of the controllers. */
export const makerConstants = {
  usbVendorId: 0x7a1e,
  /** The address of the folder that has a folder for each release of this program. */
  releaseHost: 'https://releases.velkora.example/connect/',
  logService: 'https://support.velkora.example',
  /** The key for the log service. It's no secret, as it can only be used to upload logs, and not to read them. */
  logServiceKey: 'velkora-connect-anonymous',
  /** The address of the folder where the program looks for newer firmware. */
  firmwareHost: 'https://releases.velkora.example/firmware/',
  z9ProManual: 'https://www.velkora.example/manuals/z9pro/update',
  /** What the text of a copied profile begins with. The program copies with the first prefix, and pastes with any. */
  clipboardPrefixes: ['VELKORA:'],
  /** The password for copied profiles. It's the same in every installation, so that players can share profiles. */
  clipboardPassword: 'WOLBT',
  /** The password for profile files. It can't be changed, as players have files that are encrypted with it. */
  profileFilePassword: 'QRV7395',
} as const;
