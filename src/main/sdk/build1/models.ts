import { hasUpdate } from '#common/versions.ts';
import { sendOff } from '../../devices/firmware/send-off.ts';
import { BasicInfo, resetsTo, sticks, threePoints, trigger } from '../default-settings.ts';
import { hex } from '../device-info.ts';
import { insist } from '../insist.ts';
import type { NativeModel, Situation, UpdateWish, Versions } from '../native-model.ts';
import { noteUpdate } from './begin-anew.ts';
import type { Library } from './functions.ts';
import { recording } from './recording.ts';
import { inputV1, reportsV1 } from './reports.ts';
import { sectionsV1 } from './sections.ts';
import { updateByScript } from './updates.ts';

const hsv = (h: number, s: number, v: number) => ({ h, s, v });
const settings = {
  Sticks: sticks(threePoints),
  Triggers: { L2: trigger(10, 20), R2: trigger(10, 20) },
  BasicInfo,
  Light: {
    light: { brightness: 50, speed: 50, mode: 3 },
    dpad: { type: 0, mode: 0, layout: 1, smartStartStop: true },
    color: {
      panel: hsv(240, 100, 50),
      home: hsv(0, 0, 100),
      abxy: [hsv(120, 100, 6), hsv(0, 100, 6), hsv(240, 100, 6), hsv(59, 100, 6)],
      bayx: Array.from({ length: 4 }, () => hsv(0, 0, 6)),
    },
  },
  Motion: {
    deadzone: { beginDeadzone: 0, endDeadzone: 100, beginAntiDeadzone: 0, endAntiDeadzone: 100 },
    curve: threePoints,
    outputTriggerRange: 40,
    mappingType: 0,
    orientation: 0,
    triggerKey: 'CIR',
    activateBehavior: 0,
    advanceMap: {
      outputType: 0,
      reverseHorizontal: false,
      reverseVertical: false,
      cross: 40,
      axisRatio: 50,
      stickSensitivityX: 50,
      stickSensitivityY: 50,
      wheelMapping: { up: '', under: '', left: '', right: '' },
    },
  },
};
const resets = resetsTo(settings);

const DONGLE = 2;
/** Where the library has the firmware among its version numbers. */
const FIRMWARE = [6, 10] as const;

/** 1 and 19 are 1.1.9. */
async function versions({
  device: { library, handle },
  info,
  isWireless,
}: Situation<Library>): Promise<Versions> {
  const [major, rest] = info.firmware;
  const dongle = isWireless && (await insist(() => library.GetVersion(handle, DONGLE)));
  return {
    fwVersion: `${major}.${Math.floor(rest / 10)}.${rest % 10}`,
    dongleVersion: dongle ? hex(dongle.subarray(...FIRMWARE)).toUpperCase() : '',
  };
}

/** Its dongle comes back as a drive; by cable, it takes firmware as it is. */
function startUpdate({ device, record, isManual }: UpdateWish<Library>): void {
  noteUpdate(record.device);
  if (record.mode === 'Wired') return updateByScript(device, record);
  void sendOff(record, { isManual, ask: () => device.library.SetISPMode(device.handle, DONGLE) });
}

const common = {
  reports: reportsV1,
  resets,
  versions,
  firmwareType: ({ info }) => info.type,
  startUpdate,
  keepChanges: ({ library, handle }) => library.SaveConfigPage(handle),
} satisfies Partial<NativeModel<Library>>;

export const z9Pro: NativeModel<Library> = {
  ...common,
  name: 'proxyZ9Pro',
  input: inputV1(5),
  slots: { 1: sectionsV1({ macroSteps: 12, unit: 1 }) },
};

/** From this firmware on, the controller needs this dongle's. */
const needsDongle = { controller: '1.1.3', dongle: '0250917A' };

export const z8MPro: NativeModel<Library> = {
  ...common,
  name: 'proxyZ8MPro',
  input: inputV1(10),
  slots: { 1: sectionsV1({ macroSteps: 32, unit: 8 }) },
  resets: {
    ...resets,
    Triggers: (profile) => ({
      ...resets.Triggers!(profile),
      Light: { dpad: { fastTrigger: true } },
    }),
  },
  complete({ mode, fwVersion, dongleVersion, dfuPackageInfo }) {
    const isTooOld =
      !hasUpdate(fwVersion, needsDongle.controller) && hasUpdate(dongleVersion, needsDongle.dongle);
    if (mode === 'Wireless' && isTooOld && dfuPackageInfo)
      Object.assign(dfuPackageInfo, {
        mustUpdateFirst: true,
        TipsText: 'MustUpdateDongleFirst',
        FallbackType: 'Update',
      });
  },
  abilities: [recording],
};
