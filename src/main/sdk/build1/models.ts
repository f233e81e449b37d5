import { hasUpdate as isOlder } from '#common/versions.ts';
import { restartAsDrive } from '../../devices/firmware/restart-as-drive.ts';
import type { NativeDevice } from '../connections.ts';
import {
  BasicInfo,
  defaultSticks,
  defaultTrigger,
  inactiveGyro,
  resetsTo,
  threePointLine,
} from '../default-settings.ts';
import { hex, type DeviceInfo } from '../device-info.ts';
import { retry } from '../retry.ts';
import type { NativeModel, UpdateRequest } from '../native-model.ts';
import { noteUpdateStart } from './restart-after-update.ts';
import type { Library } from './functions.ts';
import { recording } from './recording.ts';
import { inputBuild1, reportsBuild1 } from './reports.ts';
import { sectionsBuild1 } from './sections.ts';
import { updateByScript } from './updates.ts';

const hsv = (h: number, s: number, v: number) => ({ h, s, v });
/** The default settings by section. `Triggers` is no section, but a part of `KeyProfiles` with a reset of its own. */
const defaultSettings = {
  Sticks: defaultSticks(threePointLine),
  Triggers: { L2: defaultTrigger(10, 20), R2: defaultTrigger(10, 20) },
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
    curve: threePointLine,
    outputTriggerRange: 40,
    mappingType: 0,
    ...inactiveGyro,
    triggerKey: 'CIR',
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
const resets = resetsTo(defaultSettings);

/** Stands for the receiver in calls that can also be about the controller itself. */
const RECEIVER = 2;

/** The controller reports its version in two bytes: 1 and 19 mean 1.1.9. */
function controllerVersion([major, minorAndPatch]: DeviceInfo['firmware']): string {
  const minor = Math.floor(minorAndPatch / 10);
  const patch = minorAndPatch % 10;
  return `${major}.${minor}.${patch}`;
}

/** Returns a version such as 0250917A, or an empty text if the receiver doesn't answer. */
async function readReceiverVersion({ library, handle }: NativeDevice<Library>): Promise<string> {
  // The record also has versions of other parts. That of the firmware is in the bytes 6 to 9.
  const versions = await retry(() => library.GetVersion(handle, RECEIVER));
  return versions ? hex(versions.subarray(6, 10)).toUpperCase() : '';
}

/** Updates a controller that is connected by cable, or else its receiver, which restarts as a drive for that. */
function startUpdate({ device, deviceRecord, isInDialog }: UpdateRequest<Library>): void {
  const { device: ids, mode } = deviceRecord;
  // Some controllers are silent after an update until the program restarts: see `restartAfterUpdate`.
  noteUpdateStart(ids);
  if (mode === 'Wired') return updateByScript(device, deviceRecord);
  void restartAsDrive(deviceRecord, {
    isInDialog,
    sendCommand: () => device.library.SetISPMode(device.handle, RECEIVER),
  });
}

const common = {
  reports: reportsBuild1,
  resets,
  versions: async ({ device, info, isWireless }) => ({
    fwVersion: controllerVersion(info.firmware),
    dongleVersion: isWireless ? await readReceiverVersion(device) : '',
  }),
  firmwareType: ({ info }) => info.edition,
  startUpdate,
  saveConfig: ({ library, handle }) => library.SaveConfigPage(handle),
} satisfies Partial<NativeModel<Library>>;

export const z9Pro: NativeModel<Library> = {
  ...common,
  name: 'proxyZ9Pro',
  input: inputBuild1({ lightCount: 5 }),
  slots: { 1: sectionsBuild1({ maxMacroSteps: 12, timeUnit: 1 }) },
};

/** From this firmware on, the controller needs newer firmware in its receiver, too. */
const FIRST_WITH_NEWER_RECEIVER = '1.1.3';
const OLDEST_SUITABLE_RECEIVER = '0250917A';

export const z8MPro: NativeModel<Library> = {
  ...common,
  name: 'proxyZ8MPro',
  input: inputBuild1({ lightCount: 10 }),
  slots: { 1: sectionsBuild1({ maxMacroSteps: 32, timeUnit: 8 }) },
  resets: {
    ...resets,
    // The fast trigger is shown with the triggers, although it belongs to the section `Light`.
    Triggers: (profile) => ({
      ...resets.Triggers!(profile),
      Light: { dpad: { fastTrigger: true } },
    }),
  },
  /** If the receiver's firmware is too old for the controller's, the player must update the receiver first. */
  completeRecord({ mode, fwVersion, dongleVersion, dfuPackageInfo }) {
    if (mode !== 'Wireless' || !dfuPackageInfo) return;
    const needsNewerReceiver = !isOlder(fwVersion, FIRST_WITH_NEWER_RECEIVER);
    const isReceiverTooOld = needsNewerReceiver && isOlder(dongleVersion, OLDEST_SUITABLE_RECEIVER);
    if (!isReceiverTooOld) return;
    dfuPackageInfo.mustUpdateFirst = true;
    dfuPackageInfo.TipsText = 'MustUpdateDongleFirst';
    // When the player agrees, this makes the page request the receiver's update.
    dfuPackageInfo.FallbackType = 'Update';
  },
  abilities: [recording],
};
