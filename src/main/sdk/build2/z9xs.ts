import type { Profile } from '#common/records/profile.ts';
import { updateLedger } from '../../devices/firmware/update-ledger.ts';
import { deadzone, defaultAdvanceMap } from '../../drivers/plain-settings.ts';
import {
  BasicInfo,
  defaultSticks,
  defaultTrigger,
  fivePointLine,
  inactiveGyro,
  resetsTo,
} from '../default-settings.ts';
import type { NativeModel } from '../native-model.ts';
import { NO_KEY } from '../records/key-codes.ts';
import { outputTypes } from '../records/sticks.ts';
import { retry } from '../retry.ts';
import { calibration } from './calibration.ts';
import { firmwareFile } from './firmware-file.ts';
import type { Library } from './stored-records.ts';
import { recording } from './recording.ts';
import { inputBuild2, reportsBuild2 } from './reports.ts';
import { sectionsZ9XS } from './sections.ts';
import { updateThroughLibrary } from './updates.ts';
import { firmwareTypeOf } from './z8m2.ts';

const STEPS_PER_PERCENT = 1;

/** The default settings of the gyro. `deadzoneBegin` is in percent. */
const defaultGyro = (deadzoneBegin: number) => ({
  ...inactiveGyro,
  triggerKey: NO_KEY,
  deadzone: deadzone(deadzoneBegin, 100, STEPS_PER_PERCENT),
  curve: fivePointLine,
  advanceMap: { ...defaultAdvanceMap(outputTypes.rightStick), reverseHorizontal_Yaw: false, cross: 40 },
});

/** The D-pad's record holds settings of the sections `DPad` and `Light`. Each is reset without the other. */
const defaultDPad = { dpadDiagonalLockEnable: false, swapDPad2LS: false };
const defaultDPadInLights = { layout: 1, smartStartStop: true };
const defaultHomeLight = {
  light: { brightness: 50, speed: 50, mode: 3 },
  color: { home: { h: 0, s: 0, v: 100 } },
};
/** The section `DPad` is null if the controller hasn't returned the D-pad's record. */
function isDPadKnown({ DPad }: Profile): boolean {
  return DPad !== null;
}

/** A version is written with the decimal numbers of its bytes: 40 and 41 are version 4041. */
function versionIn(bytes: ArrayLike<number>): string {
  return `${bytes[0]}${bytes[1]}`;
}
const READ_RECEIVER_VERSION = 53;
const VERSION_SIZE = 2;

/** Resolves to an empty text if the controller doesn't return the version. */
async function readReceiverVersion(library: Library): Promise<string> {
  const version = await retry(() => library.executeZ9XS([READ_RECEIVER_VERSION], null, VERSION_SIZE));
  return version ? versionIn(version) : '';
}

export const z9xs: NativeModel<Library> = {
  name: 'proxyZ9XS',
  input: inputBuild2,
  reports: reportsBuild2(Object.keys(sectionsZ9XS)),
  slots: { 1: sectionsZ9XS },
  resets: {
    ...resetsTo({
      Sticks: defaultSticks(fivePointLine),
      Triggers: { L2: defaultTrigger(1, 100), R2: defaultTrigger(1, 100) },
      BasicInfo,
      GamepadInfo: { sleepTime: 10, smartStartStop: true },
      Motion: { Aim: defaultGyro(0), Tilt: defaultGyro(5) },
      GlobalSetting: { reportRate: 1000 },
    }),
    // If the controller hasn't returned the D-pad's record, the record can only be written as a whole. Then the reset
    // of `DPad` sets both parts of the record, and the reset of `Light` sets neither.
    DPad: (profile) =>
      isDPadKnown(profile)
        ? { DPad: defaultDPad }
        : { DPad: defaultDPad, Light: { dpad: defaultDPadInLights } },
    Light: (profile) =>
      isDPadKnown(profile)
        ? { Light: { ...defaultHomeLight, dpad: defaultDPadInLights } }
        : { Light: defaultHomeLight },
  },
  hasLevelWhileCharging: true,
  canServeOnlyOne: true,
  firmwareType: firmwareTypeOf,
  async versions({ device, info, isWireless }) {
    const [major, minor] = info.firmware;
    return {
      fwVersion: versionIn(info.firmware),
      dongleVersion: isWireless ? await readReceiverVersion(device.library) : '',
      // Always with two digits for the second number, so that 42.5 (4205) is newer than 40.41 (4041).
      comparedVersion: `${major}${String(minor).padStart(2, '0')}`,
    };
  },
  // Updates through the library, as the program has no firmware for the drive that the controller could restart as.
  startUpdate({ device, deviceRecord, file }) {
    const { deviceId, dfuPackageInfo } = deviceRecord;
    if (!dfuPackageInfo) return updateLedger.refuse(deviceId, 'UpdateFailed');
    // A file that the player has chosen replaces the model's own package.
    const chosenFile = file && { Path: file, ManualPackagePath: file };
    updateThroughLibrary(device, deviceId, { ...dfuPackageInfo, ...chosenFile });
  },
  abilities: [recording, calibration, firmwareFile],
};
