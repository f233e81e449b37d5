import type { Profile } from '#common/records/profile.ts';
import { updateLedger } from '../../devices/firmware/update-ledger.ts';
import { deadzone, plainOutput } from '../../drivers/plain-settings.ts';
import { BasicInfo, fivePoints, resetsTo, sticks, trigger } from '../default-settings.ts';
import { retry } from '../retry.ts';
import type { NativeModel } from '../native-model.ts';
import { calibration } from './calibration.ts';
import { firmwareFile } from './firmware-file.ts';
import type { Library } from './stored-records.ts';
import { recording } from './recording.ts';
import { inputBuild2, reportsBuild2 } from './reports.ts';
import { sectionsZ9XS } from './sections.ts';
import { updateByLibrary } from './updates.ts';
import { editionOf } from './z8m2.ts';

/** Takes the begin of the dead zone in percent. */
const gyro = (begin: number) => ({
  activateBehavior: 0,
  orientation: 0,
  triggerKey: 'NC',
  deadzone: deadzone(begin, 100, 1),
  curve: fivePoints,
  advanceMap: { ...plainOutput(2), reverseHorizontal_Yaw: false, cross: 40 },
});

const buttons = { dpadDiagonalLockEnable: false, swapDPad2LS: false };
const dpad = { layout: 1, smartStartStop: true };
const homeLight = {
  light: { brightness: 50, speed: 50, mode: 3 },
  color: { home: { h: 0, s: 0, v: 100 } },
};
/** False if the controller didn't return the D-pad's record. */
const isDPadKnown = ({ DPad }: Profile): boolean => DPad !== null;

/** The bytes 40 and 41 are version 4041. */
const versionIn = (bytes: ArrayLike<number>): string => `${bytes[0]}${bytes[1]}`;
/** The code of this command. */
const READ_RECEIVER_VERSION = 53;
/** In bytes. */
const VERSION_SIZE = 2;

export const z9xs: NativeModel<Library> = {
  name: 'proxyZ9XS',
  input: inputBuild2,
  reports: reportsBuild2(Object.keys(sectionsZ9XS)),
  slots: { 1: sectionsZ9XS },
  resets: {
    ...resetsTo({
      Sticks: sticks(fivePoints),
      Triggers: { L2: trigger(1, 100), R2: trigger(1, 100) },
      BasicInfo,
      GamepadInfo: { sleepTime: 10, smartStartStop: true },
      Motion: { Aim: gyro(0), Tilt: gyro(5) },
      GlobalSetting: { reportRate: 1000 },
    }),
    // The sections DPad and Light share the D-pad's record. If the controller didn't return it, it can only be
    // written as a whole. Then the reset of DPad sets all of it, as that is the section that a page shows.
    DPad: (profile) => ({ DPad: buttons, ...(!isDPadKnown(profile) && { Light: { dpad } }) }),
    Light: (profile) => ({ Light: { ...homeLight, ...(isDPadKnown(profile) && { dpad }) } }),
  },
  hasLevelWhileCharging: true,
  canServeOnlyOne: true,
  firmwareType: editionOf,
  async versions({ device: { library }, info, isWireless }) {
    const readVersion = () => library.executeZ9XS([READ_RECEIVER_VERSION], null, VERSION_SIZE);
    const receiver = isWireless && (await retry(readVersion));
    const [major, minor] = info.firmware;
    return {
      fwVersion: versionIn(info.firmware),
      dongleVersion: receiver ? versionIn(receiver) : '',
      // The shown version has no leading zeros: 42 and 5 are 425, which would count as older than 4041.
      comparedVersion: `${major}${String(minor).padStart(2, '0')}`,
    };
  },
  // The controller could also restart as a drive, but no firmware is known for that one.
  startUpdate({ device, record: { deviceId, dfuPackageInfo }, file }) {
    if (!dfuPackageInfo) return updateLedger.refuse(deviceId, 'UpdateFailed');
    const chosen = file && { Path: file, ManualPackagePath: file };
    updateByLibrary(device, deviceId, { ...dfuPackageInfo, ...chosen });
  },
  abilities: [recording, calibration, firmwareFile],
};
