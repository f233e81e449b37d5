import { hasUpdate } from '#common/versions.ts';
import { restartAsDrive } from '../../devices/firmware/restart-as-drive.ts';
import { BasicInfo, resetsTo, sticks, threePoints, trigger } from '../default-settings.ts';
import { hex } from '../device-info.ts';
import { retry } from '../retry.ts';
import type { NativeModel, ControllerSnapshot, UpdateRequest, Versions } from '../native-model.ts';
import { noteUpdateStart } from './restart-after-update.ts';
import type { Library } from './functions.ts';
import { recording } from './recording.ts';
import { inputBuild1, reportsBuild1 } from './reports.ts';
import { sectionsBuild1 } from './sections.ts';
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

/** The library's number for the receiver, as opposed to the controller itself. */
const RECEIVER = 2;
/** The range of bytes with the receiver's firmware, among the versions that the library returns. */
const FIRMWARE_RANGE = [6, 10] as const;

/** The controller's version is stored in two bytes: 1 and 19 mean 1.1.9. */
async function versions({
  device: { library, handle },
  info,
  isWireless,
}: ControllerSnapshot<Library>): Promise<Versions> {
  const [major, minorAndPatch] = info.firmware;
  const receiver = isWireless && (await retry(() => library.GetVersion(handle, RECEIVER)));
  return {
    fwVersion: `${major}.${Math.floor(minorAndPatch / 10)}.${minorAndPatch % 10}`,
    dongleVersion: receiver ? hex(receiver.subarray(...FIRMWARE_RANGE)).toUpperCase() : '',
  };
}

/** By cable, the controller itself is updated. Otherwise its receiver is, which reconnects as a drive for that. */
function startUpdate({ device, record, isManual }: UpdateRequest<Library>): void {
  noteUpdateStart(record.device);
  if (record.mode === 'Wired') return updateByScript(device, record);
  void restartAsDrive(record, {
    isManual,
    sendCommand: () => device.library.SetISPMode(device.handle, RECEIVER),
  });
}

const common = {
  reports: reportsBuild1,
  resets,
  versions,
  firmwareType: ({ info }) => info.type,
  startUpdate,
  saveConfig: ({ library, handle }) => library.SaveConfigPage(handle),
} satisfies Partial<NativeModel<Library>>;

export const z9Pro: NativeModel<Library> = {
  ...common,
  name: 'proxyZ9Pro',
  input: inputBuild1(5),
  slots: { 1: sectionsBuild1({ macroSteps: 12, unit: 1 }) },
};

/** From this version on, the controller needs a receiver with at least this one. */
const sinceVersion = { controller: '1.1.3', receiver: '0250917A' };

export const z8MPro: NativeModel<Library> = {
  ...common,
  name: 'proxyZ8MPro',
  input: inputBuild1(10),
  slots: { 1: sectionsBuild1({ macroSteps: 32, unit: 8 }) },
  resets: {
    ...resets,
    Triggers: (profile) => ({
      ...resets.Triggers!(profile),
      Light: { dpad: { fastTrigger: true } },
    }),
  },
  completeRecord({ mode, fwVersion, dongleVersion, dfuPackageInfo }) {
    const isReceiverTooOld =
      !hasUpdate(fwVersion, sinceVersion.controller) && hasUpdate(dongleVersion, sinceVersion.receiver);
    if (mode === 'Wireless' && isReceiverTooOld && dfuPackageInfo)
      Object.assign(dfuPackageInfo, {
        mustUpdateFirst: true,
        TipsText: 'MustUpdateDongleFirst',
        FallbackType: 'Update',
      });
  },
  abilities: [recording],
};
