import type { Profile } from '#common/records/profile.ts';
import { updateLedger } from '../../devices/firmware/update-ledger.ts';
import { deadzone, plainOutput } from '../../drivers/plain-settings.ts';
import { BasicInfo, fivePoints, resetsTo, sticks, trigger } from '../default-settings.ts';
import { insist } from '../insist.ts';
import type { NativeModel } from '../native-model.ts';
import { calibration } from './calibration.ts';
import { firmwareFile } from './firmware-file.ts';
import type { Library } from './places.ts';
import { recording } from './recording.ts';
import { inputV2, reportsV2 } from './reports.ts';
import { sectionsZ9XS } from './sections.ts';
import { updateByLibrary } from './updates.ts';
import { editionOf } from './z8m2.ts';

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
const tellsDPad = ({ DPad }: Profile): boolean => DPad !== null;

/** 40 and 41 are 4041. */
const versionIn = (bytes: ArrayLike<number>): string => `${bytes[0]}${bytes[1]}`;
const RECEIVER_VERSION = 53;
const VERSION = 2;

export const z9xs: NativeModel<Library> = {
  name: 'proxyZ9XS',
  input: inputV2,
  reports: reportsV2(Object.keys(sectionsZ9XS)),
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
    // Both share a record. Where the controller doesn't tell it, all of that goes with the part that a page shows.
    DPad: (profile) => ({ DPad: buttons, ...(!tellsDPad(profile) && { Light: { dpad } }) }),
    Light: (profile) => ({ Light: { ...homeLight, ...(tellsDPad(profile) && { dpad }) } }),
  },
  hasRichCharging: true,
  isAddressedByModel: true,
  firmwareType: editionOf,
  async versions({ device: { library }, info, isWireless }) {
    const read = () => library.executeZ9XS([RECEIVER_VERSION], null, VERSION);
    const receiver = isWireless && (await insist(read));
    const [major, minor] = info.firmware;
    return {
      fwVersion: versionIn(info.firmware),
      dongleVersion: receiver ? versionIn(receiver) : '',
      // Shown as 425, 42 and 5 would be older than 40 and 41.
      comparedVersion: `${major}${String(minor).padStart(2, '0')}`,
    };
  },
  // It could become a drive, too, but one that no firmware is known for.
  startUpdate({ device, record: { deviceId, dfuPackageInfo }, file }) {
    if (!dfuPackageInfo) return updateLedger.refuse(deviceId, 'UpdateFailed');
    const chosen = file && { Path: file, ManualPackagePath: file };
    updateByLibrary(device, deviceId, { ...dfuPackageInfo, ...chosen });
  },
  abilities: [recording, calibration, firmwareFile],
};
