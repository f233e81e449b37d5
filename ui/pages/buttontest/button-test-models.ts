import { rowsFor, type ModelName } from '#common/models.ts';

export interface ButtonTestModel {
  /** The key that ends the test when it is held, as the picture of its hint and as the controller reports it. */
  exit: { sign: 'B' | 'M'; key: string; unless?: string };
  /** Shows the keys as they are printed, not what they are mapped to. */
  isUnmapped?: boolean;
  /** The player can choose between the two. */
  hasChoice?: boolean;
  /** The controller itself has to be told which of them to report. */
  asksController?: boolean;
  /** Mapped keys are tested while the controller works as always. */
  isUsualWhileMapped?: boolean;
  /** Held together with M, it opens the calibration. */
  calibrate?: 'RealOptions' | 'Options';
  /** Tells when that helps. */
  explainsCalibration?: boolean;
  /** Warns of a dead zone that is too small for a stick to come to rest. */
  hasWarning?: boolean;
  /** Where the gauge of the left trigger begins on the picture. */
  gauge?: number;
  /** Its sticks always reach into the corners. */
  hasSquareSticks?: boolean;
  /** What the profile does to sticks and triggers is not shown while the keys are tested as printed. */
  isPlainUnmapped?: boolean;
}

const newer: ButtonTestModel = {
  exit: { sign: 'B', key: 'RealB' },
  hasChoice: true,
  isUsualWhileMapped: true,
  calibrate: 'RealOptions',
  explainsCalibration: true,
  hasWarning: true,
};
const older: ButtonTestModel = { exit: { sign: 'M', key: 'M', unless: 'Capture' } };
const native: ButtonTestModel = { ...older, isUnmapped: true, asksController: true };
const newerNative: ButtonTestModel = {
  exit: { sign: 'B', key: 'Cancel' },
  hasChoice: true,
  isPlainUnmapped: true,
};

export const buttonTestModels = rowsFor<ModelName, ButtonTestModel>({
  V6: older,
  V7: { ...newer, isUsualWhileMapped: false, explainsCalibration: false, hasWarning: false },
  Z9CE: newer,
  H5ProCE: newer,
  Z9Pro: native,
  Z8MPro: { ...native, isPlainUnmapped: true, hasSquareSticks: true },
  Z8M2: { ...newerNative, isUnmapped: true, asksController: true },
  P6S: { ...newerNative, calibrate: 'Options', hasWarning: true },
  Z9XS: { ...newerNative, calibrate: 'Options', asksController: true, gauge: 228 },
  Z9Lite: { exit: newer.exit, gauge: 218 },
});
