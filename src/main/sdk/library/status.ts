const LOWEST_STATUS = -17;
/** The names of all statuses, from the lowest one up. */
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

/** All statuses below this one are errors. */
export const SUCCESS = 0;
/** The controller is disconnected. */
export const INVALID_DEVICE = -10;

export const getStateName = (status: number): string => names[status - LOWEST_STATUS] ?? String(status);
