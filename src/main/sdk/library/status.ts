const LOWEST_STATUS = -17;
/** From the lowest status up. */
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

/** Statuses that the library's functions return. Those below 0 are errors. */
export const SUCCESS = 0;
export const INVALID_DEVICE = -10;

export const getStateName = (status: number): string => names[status - LOWEST_STATUS] ?? String(status);
