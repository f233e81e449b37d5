import { modelTableFor, type ModelName } from '#common/models.ts';

export interface ButtonTestModel {
  /** The key that the player holds to end the test. While the key `unless` is also held, the test goes on. */
  exit: { icon: 'B' | 'M'; key: string; unless?: string };
  /** The test starts with the keys as they are printed, and not as the player has mapped them. */
  startsWithPrintedKeys?: boolean;
  canSwitchMapping?: boolean;
  /** The controller only reports the printed keys if its driver requests that. */
  mustRequestPrintedKeys?: boolean;
  /** The controller is only in its test mode while the printed keys are tested. */
  leavesTestModeForMappedKeys?: boolean;
  /** Holding M and Options opens the calibration. */
  canCalibrate?: boolean;
  hasCalibrationTip?: boolean;
  warnsOfSmallDeadzone?: boolean;
  /** The left side of the left trigger's gauge, in units of the controller's drawing. */
  leftGaugeX?: number;
  /** The sticks have a square range instead of a round one. */
  hasSquareSticks?: boolean;
  /** While the printed keys are tested, the profile's settings for sticks and triggers are ignored, too. */
  ignoresProfileForPrintedKeys?: boolean;
}

const newer: ButtonTestModel = {
  exit: { icon: 'B', key: 'RealB' },
  canSwitchMapping: true,
  leavesTestModeForMappedKeys: true,
  canCalibrate: true,
  hasCalibrationTip: true,
  warnsOfSmallDeadzone: true,
};
const older: ButtonTestModel = { exit: { icon: 'M', key: 'M', unless: 'Capture' } };
/** For older models that use the native library. */
const native: ButtonTestModel = { ...older, startsWithPrintedKeys: true, mustRequestPrintedKeys: true };
const newerNative: ButtonTestModel = {
  exit: newer.exit,
  canSwitchMapping: true,
  ignoresProfileForPrintedKeys: true,
};

export const buttonTestModels = modelTableFor<ModelName, ButtonTestModel>({
  V6: older,
  V7: {
    ...newer,
    leavesTestModeForMappedKeys: false,
    hasCalibrationTip: false,
    warnsOfSmallDeadzone: false,
  },
  Z9CE: newer,
  H5ProCE: newer,
  Z9Pro: native,
  Z8MPro: { ...native, ignoresProfileForPrintedKeys: true, hasSquareSticks: true },
  Z8M2: { ...newerNative, startsWithPrintedKeys: true, mustRequestPrintedKeys: true },
  P6S: { ...newerNative, canCalibrate: true, warnsOfSmallDeadzone: true },
  Z9XS: { ...newerNative, canCalibrate: true, mustRequestPrintedKeys: true, leftGaugeX: 228 },
  Z9Lite: { exit: newer.exit, leftGaugeX: 218 },
});
