const LOWEST = -17;
const names = [
  'StatusSetInfoFailed',
  'StatusNotFound',
  'StatusNotEnough',
  'StatusInitFailed',
  'StatusUpdateFailed',
  'StatusReadFailed',
  'StatusWriteFailed',
  'StatusInvalidDevice',
  'StatusAlreadyInitialized',
  'StatusGetInfoFailed',
  'StatusStartFailed',
  'StatusOpenFailed',
  'StatusNotSupported',
  'StatusObjAllocFailed',
  'StatusNotImpl',
  'StatusMismatch',
  'StatusInvalidParam',
  'StatusSuccess',
  'StatusSuccessStart',
];

/** What the library's functions return. */
export const SUCCESS = 0;
export const INVALID_DEVICE = -10;

export const getStateName = (status: number): string => names[status - LOWEST] ?? String(status);
