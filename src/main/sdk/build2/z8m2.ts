import { hasUpdate } from '#common/versions.ts';
import { OLDEST_READABLE } from '../../devices/catalogue/models/z8m2.ts';
import { BasicInfo, resetsTo, sticks, threePoints, trigger } from '../default-settings.ts';
import { hex, type DeviceInfo } from '../device-info.ts';
import type { NativeModel, Situation } from '../native-model.ts';
import type { Library } from './places.ts';
import { recording } from './recording.ts';
import { firmwareIn, inputV2, isOld, reportsV2 } from './reports.ts';
import { sectionsZ8M2 } from './sections.ts';
import { becomeDrive } from './updates.ts';

/** International editions have firmware of their own. */
export const editionOf = ({ isWireless, info }: Pick<Situation<Library>, 'isWireless' | 'info'>): string =>
  !isWireless && info.firmware[1] === 1 ? 'International' : 'Internal';

const OLDEST = '2600';
/** What the first firmware stores as the kinds of the sticks' curves. */
const OLD_CURVES = [249, 250];
const CURVE_AT = 20;
const versionOf = ({ firmware }: DeviceInfo): string => hex(firmware);

export const z8m2: NativeModel<Library> = {
  name: 'proxyZ8M2',
  input: inputV2,
  reports: reportsV2(Object.keys(sectionsZ8M2)),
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
      ? { fwVersion: hex(firmwareIn(report)), dongleVersion: versionOf(info) }
      : { fwVersion: versionOf(info), dongleVersion: '' },
  complete({ dfuPackageInfo }, { info, isWireless, report }) {
    const isTooOld = versionOf(info) === OLDEST || (report && isOld(report));
    if (dfuPackageInfo && !isWireless && isTooOld) dfuPackageInfo.mustUpdateFirst = true;
  },
  async obstacle({ device: { library, handle }, info, isWireless, report }) {
    // An old dongle passes itself off as the controller.
    if (!isWireless && !info.isCharging)
      return versionOf(info) === OLDEST ? 'PleaseUpdateDeviceFirst' : 'PleaseUpdateDongleFirst';
    if (!isWireless) return undefined;
    // After its update, the sticks are still as the first firmware stored them.
    const told = hex(firmwareIn(report));
    if (told && !hasUpdate(told, OLDEST_READABLE)) return undefined;
    const curves = await Promise.all([0, 1].map((stick) => library.GetStickCurveHSV(handle, stick, 0)));
    const isTooOld =
      !info.isCharging && curves.every((curve, stick) => curve?.[CURVE_AT] === OLD_CURVES[stick]);
    return isTooOld || (report && isOld(report)) ? 'PleaseUpdateDeviceFirst' : undefined;
  },
  startUpdate: becomeDrive,
  abilities: [recording],
};
