import { hasUpdate } from '#common/versions.ts';
import { OLDEST_READABLE } from '../../devices/catalogue/models/z8m2.ts';
import { BasicInfo, resetsTo, sticks, threePoints, trigger } from '../default-settings.ts';
import { hex, type DeviceInfo } from '../device-info.ts';
import type { NativeModel, ControllerSnapshot } from '../native-model.ts';
import type { Library } from './stored-records.ts';
import { recording } from './recording.ts';
import { firmwareIn, inputBuild2, isFromOldFirmware, reportsBuild2 } from './reports.ts';
import { sectionsZ8M2 } from './sections.ts';
import { updateAsDrive } from './updates.ts';

/**
 * International editions have their own firmware, with 1 as the second byte of its version. A wireless controller
 * counts as internal, as `info` then describes its receiver.
 */
export const editionOf = ({
  isWireless,
  info,
}: Pick<ControllerSnapshot<Library>, 'isWireless' | 'info'>): string =>
  !isWireless && info.firmware[1] === 1 ? 'International' : 'Internal';

const OLDEST_VERSION = '2600';
/** The types that the first firmware stores for the curves of the left and the right stick. */
const OLD_CURVE_TYPES = [249, 250];
const CURVE_TYPE_AT = 20;
const versionIn = ({ firmware }: DeviceInfo): string => hex(firmware);

export const z8m2: NativeModel<Library> = {
  name: 'proxyZ8M2',
  input: inputBuild2,
  reports: reportsBuild2(Object.keys(sectionsZ8M2)),
  slots: { 1: sectionsZ8M2 },
  resets: resetsTo({
    Sticks: sticks(threePoints),
    Triggers: { L2: trigger(10, 20), R2: trigger(10, 20) },
    GamepadInfo: { sleepTime: 10, smartStartStop: true },
    BasicInfo,
    Light: {
      light: { brightness: 50, speed: 50, mode: 3 },
      dpad: { type: 0, mode: 0, layout: 1, smartStartStop: true },
      color: { home: { h: 0, s: 100, v: 100 } },
    },
  }),
  firmwareType: editionOf,
  versions: async ({ info, isWireless, report }) =>
    isWireless
      ? { fwVersion: hex(firmwareIn(report)), dongleVersion: versionIn(info) }
      : { fwVersion: versionIn(info), dongleVersion: '' },
  completeRecord({ dfuPackageInfo }, { info, isWireless, report }) {
    const isTooOld = versionIn(info) === OLDEST_VERSION || (report && isFromOldFirmware(report));
    if (dfuPackageInfo && !isWireless && isTooOld) dfuPackageInfo.mustUpdateFirst = true;
  },
  async findObstacle({ device: { library, handle }, info, isWireless, report }) {
    // An old receiver has the ids of a controller that is connected by cable, but doesn't charge.
    if (!isWireless && !info.isCharging)
      return versionIn(info) === OLDEST_VERSION ? 'PleaseUpdateDeviceFirst' : 'PleaseUpdateDongleFirst';
    if (!isWireless) return undefined;
    // The version counts first: an updated controller can still store the curves of its first firmware.
    const reportedVersion = hex(firmwareIn(report));
    if (reportedVersion && !hasUpdate(reportedVersion, OLDEST_READABLE)) return undefined;
    const curves = await Promise.all([0, 1].map((stick) => library.GetStickCurveHSV(handle, stick, 0)));
    const hasOldCurves = curves.every((curve, stick) => curve?.[CURVE_TYPE_AT] === OLD_CURVE_TYPES[stick]);
    return (!info.isCharging && hasOldCurves) || (report && isFromOldFirmware(report))
      ? 'PleaseUpdateDeviceFirst'
      : undefined;
  },
  startUpdate: updateAsDrive,
  abilities: [recording],
};
