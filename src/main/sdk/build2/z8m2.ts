import { isDeepStrictEqual } from 'node:util';
import { hasUpdate as isOlder } from '#common/versions.ts';
import { OLDEST_READABLE } from '../../devices/catalogue/models/z8m2.ts';
import type { NativeDevice } from '../connections.ts';
import { BasicInfo, defaultSticks, defaultTrigger, resetsTo, threePointLine } from '../default-settings.ts';
import { hex } from '../device-info.ts';
import type { ControllerSnapshot, NativeModel } from '../native-model.ts';
import { DEFAULT_SET } from '../stored-records.ts';
import { stickCodes, type Library } from './stored-records.ts';
import { recording } from './recording.ts';
import { firmwareIn, inputBuild2, isFromOldFirmware, reportsBuild2 } from './reports.ts';
import { sectionsZ8M2 } from './sections.ts';
import { updateAsDrive } from './updates.ts';

/**
 * Returns the type of the firmware package that the controller needs. Firmware for international editions has 1 as the
 * second byte of its version. A wireless controller counts as internal, as `info` then describes its receiver.
 */
export const firmwareTypeOf = ({
  isWireless,
  info,
}: Pick<ControllerSnapshot<Library>, 'isWireless' | 'info'>): string =>
  !isWireless && info.firmware[1] === 1 ? 'International' : 'Internal';

const FIRST_VERSION = '2600';

/** Only the first firmware stores these types for the curves of the left and the right stick. */
const FIRST_CURVE_TYPES = [249, 250];
const CURVE_TYPE_AT = 20;

/** Whether the sticks' curves are those of the first firmware. Also false if the controller doesn't answer. */
async function hasCurvesOfFirstFirmware({ library, handle }: NativeDevice<Library>): Promise<boolean> {
  const records = await Promise.all([
    library.GetStickCurveHSV(handle, stickCodes.Left, DEFAULT_SET),
    library.GetStickCurveHSV(handle, stickCodes.Right, DEFAULT_SET),
  ]);
  const curveTypes = records.map((record) => record?.[CURVE_TYPE_AT]);
  return isDeepStrictEqual(curveTypes, FIRST_CURVE_TYPES);
}

/** Whether a wireless controller has firmware whose profiles the program can't read. */
async function hasUnreadableFirmware(snapshot: ControllerSnapshot<Library>): Promise<boolean> {
  const { device, info, inputReport } = snapshot;
  if (inputReport && isFromOldFirmware(inputReport)) return true;
  // Empty if there is no report.
  const reportedVersion = hex(firmwareIn(inputReport));
  const isKnownAsReadable = reportedVersion !== '' && !isOlder(reportedVersion, OLDEST_READABLE);
  // This comes before the curves, as an updated controller can still store those of its first firmware.
  if (isKnownAsReadable) return false;
  // The curves only count while the controller isn't charging.
  return !info.isCharging && hasCurvesOfFirstFirmware(device);
}

export const z8m2: NativeModel<Library> = {
  name: 'proxyZ8M2',
  input: inputBuild2,
  reports: reportsBuild2(Object.keys(sectionsZ8M2)),
  slots: { 1: sectionsZ8M2 },
  resets: resetsTo({
    Sticks: defaultSticks(threePointLine),
    Triggers: { L2: defaultTrigger(10, 20), R2: defaultTrigger(10, 20) },
    GamepadInfo: { sleepTime: 10, smartStartStop: true },
    BasicInfo,
    Light: {
      light: { brightness: 50, speed: 50, mode: 3 },
      dpad: { type: 0, mode: 0, layout: 1, smartStartStop: true },
      color: { home: { h: 0, s: 100, v: 100 } },
    },
  }),
  firmwareType: firmwareTypeOf,
  versions: async ({ info, isWireless, inputReport }) =>
    isWireless
      ? { fwVersion: hex(firmwareIn(inputReport)), dongleVersion: hex(info.firmware) }
      : { fwVersion: hex(info.firmware), dongleVersion: '' },
  /** A controller that is connected by cable must be updated first if its firmware is too old. */
  completeRecord({ dfuPackageInfo }, { info, isWireless, inputReport }) {
    const sendsOldReports = inputReport !== undefined && isFromOldFirmware(inputReport);
    const isTooOld = hex(info.firmware) === FIRST_VERSION || sendsOldReports;
    if (dfuPackageInfo && !isWireless && isTooOld) dfuPackageInfo.mustUpdateFirst = true;
  },
  async findObstacle(snapshot) {
    const { info, isWireless } = snapshot;
    if (isWireless) {
      const isUnreadable = await hasUnreadableFirmware(snapshot);
      return isUnreadable ? 'PleaseUpdateDeviceFirst' : undefined;
    }
    // A controller behind an old receiver also seems to be connected by cable. But only a cable charges it.
    const hasCable = info.isCharging;
    // With a cable, the program can update any firmware.
    if (hasCable) return undefined;
    // The first firmware of a controller must be updated before that of the receiver.
    const hasFirstFirmware = hex(info.firmware) === FIRST_VERSION;
    return hasFirstFirmware ? 'PleaseUpdateDeviceFirst' : 'PleaseUpdateDongleFirst';
  },
  startUpdate: updateAsDrive,
  abilities: [recording],
};
