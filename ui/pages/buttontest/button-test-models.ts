import { rowsFor, type ModelName } from '#common/models.ts';

export interface ButtonTestModel {
  /**
   * How to end the test: the picture of the key to hold, and the name under which the controller reports that key. It
   * doesn't count while the key `unless` is also held.
   */
  exit: { icon: 'B' | 'M'; key: string; unless?: string };
  /** The test begins with the keys as they are printed, not with what they are mapped to. */
  startsUnmapped?: boolean;
  /** The player can switch between printed and mapped keys. */
  canSwitchMapping?: boolean;
  /** The controller's driver must be told to report the keys as they are printed. */
  mustRequestUnmapped?: boolean;
  /** The controller is only in its test mode while the keys are tested as they are printed. */
  hasTestModeOnlyUnmapped?: boolean;
  /** Held together with M, this key opens the calibration. */
  calibrationKey?: 'RealOptions' | 'Options';
  /** A note on the page says when to calibrate. */
  hasCalibrationTip?: boolean;
  /** A note on the page warns of a dead zone that is too small for a stick to return to its centre. */
  warnsOfSmallDeadzone?: boolean;
  /** The left edge of the left trigger's gauge, in units of the controller's drawing. */
  leftGaugeX?: number;
  /** The range of the sticks is always square instead of round. */
  hasSquareSticks?: boolean;
  /** While the keys are tested as they are printed, the profile's settings for sticks and triggers are not shown. */
  ignoresProfileUnmapped?: boolean;
}

const newer: ButtonTestModel = {
  exit: { icon: 'B', key: 'RealB' },
  canSwitchMapping: true,
  hasTestModeOnlyUnmapped: true,
  calibrationKey: 'RealOptions',
  hasCalibrationTip: true,
  warnsOfSmallDeadzone: true,
};
const older: ButtonTestModel = { exit: { icon: 'M', key: 'M', unless: 'Capture' } };
/** Driven through the native library. */
const native: ButtonTestModel = { ...older, startsUnmapped: true, mustRequestUnmapped: true };
const newerNative: ButtonTestModel = {
  exit: { icon: 'B', key: 'Cancel' },
  canSwitchMapping: true,
  ignoresProfileUnmapped: true,
};

export const buttonTestModels = rowsFor<ModelName, ButtonTestModel>({
  V6: older,
  V7: {
    ...newer,
    hasTestModeOnlyUnmapped: false,
    hasCalibrationTip: false,
    warnsOfSmallDeadzone: false,
  },
  Z9CE: newer,
  H5ProCE: newer,
  Z9Pro: native,
  Z8MPro: { ...native, ignoresProfileUnmapped: true, hasSquareSticks: true },
  Z8M2: { ...newerNative, startsUnmapped: true, mustRequestUnmapped: true },
  P6S: { ...newerNative, calibrationKey: 'Options', warnsOfSmallDeadzone: true },
  Z9XS: { ...newerNative, calibrationKey: 'Options', mustRequestUnmapped: true, leftGaugeX: 228 },
  Z9Lite: { exit: newer.exit, leftGaugeX: 218 },
});
