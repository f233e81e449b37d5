import { VENDOR } from '../controllers/devices.ts';
import {
  fill,
  firmwareBytes,
  numbers,
  recorded,
  status,
  store,
  type Device,
  type Table,
} from './exported.ts';

const STEP = 16;
const CLEAR = 255;
/** Where a key's record tells the kind of its targets. */
const KIND_AT = 11;
const macroSteps: Table = {
  GetMacroStep: [
    'bbp',
    ({ memory }, key: number, index: number, into: Uint8Array) => {
      // On the oldest controllers, a key that acts as others has no macro.
      const isHidden = memory.model.build === 1 && memory.find('KeyMappingHSV', key)?.[KIND_AT];
      if (memory.isPlain && isHidden) return status.invalidParam;
      return fill(memory.find('Macro', key)?.subarray(index * STEP), into);
    },
  ],
  SetMacroStep: [
    'p',
    ({ memory }, step: Uint8Array) => {
      const [key = 0, index = 0, trigger = 0] = step;
      const macro = memory.find('Macro', key);
      if (!macro || (index !== CLEAR && index * STEP >= macro.length)) return status.invalidParam;
      if (index === CLEAR) macro.fill(0).set([key, 0, trigger]);
      else macro.set(step, index * STEP);
    },
  ],
};

const LEVEL = 80;
const CHARGING = 255;
const RICH_CHARGING = 128;
const MAC = [0x54, 0x4f, 0x56, 0, 0];
const DONGLE = 2;
const MOTION_SENSOR = 16;
/** The controllers of the second build have their editions in their type alone. */
const NO_THEME = 9;

function deviceInfo(device: Device): Uint8Array {
  const { memory, connectable, connection } = device;
  const { type = 0, theme = NO_THEME, mode } = connectable;
  const isWired = mode === 'Wired';
  const { hasRichCharging, tellsDongle = false } = memory.model;
  const battery = !isWired ? LEVEL : hasRichCharging ? RICH_CHARGING + LEVEL : CHARGING;
  const mac = [...MAC, Number(connection.controller.id.split('-').at(-1))];
  return Uint8Array.of(type, ...firmwareBytes(device, tellsDongle && !isWired), ...mac, battery, theme);
}

/** In milliseconds. So long a controller takes to begin or to end its input. */
const INPUT_AFTER = 30;

const shared: Table = {
  ...recorded('KeyMappingHSV', 'bb', 1),
  ...macroSteps,
  ...recorded('StickCurveHSV', 'bb'),
  ...recorded('TriggerParam', 'b'),
  ...recorded('VibrateLevel'),
  ...recorded('LightParam'),
  ...recorded('LightColorHSV', 'b'),
  GetDeviceInfo: ['p', (device, into: Uint8Array) => fill(deviceInfo(device), into)],
  GetHardwareID: [
    'pp',
    ({ connectable }, productId: Uint8Array, vendorId: Uint8Array) =>
      fill(
        Uint8Array.from([connectable.productId, VENDOR].flatMap((id) => [id & 255, id >> 8])),
        productId,
        vendorId,
      ),
  ],
  SetGamepadStateReport: [
    'b',
    ({ memory, connection }, reported: number) => {
      const follow = (): void => {
        memory.reported = reported;
        connection.controller.followProfile();
      };
      setTimeout(follow, INPUT_AFTER);
    },
  ],
  SetISPMode: ['b', ({ connection }) => connection.port.takeFirmware()],
};

const MACRO_SWITCH_AT = 5;

export const build1: Table = {
  ...shared,
  ...recorded('StickMapping', 'b'),
  ...recorded('DPadParam'),
  ...recorded('MotionSenseCurveHSV', 'b'),
  ...recorded('MotionSenseMapping'),
  /** Also begins and ends the recording of a macro. */
  SetDPadParam: [
    'p',
    (device, record: Uint8Array) => {
      const key = record[MACRO_SWITCH_AT];
      const held = device.memory.find('DPadParam')![MACRO_SWITCH_AT];
      const result = store(device, 'DPadParam', record);
      if (key !== held) device.memory.recordMacro(key || undefined);
      return result;
    },
  ],
  SaveConfigPage: ['', () => status.success],
  IsFirmwareUpdateSupported: ['', ({ isForFirmware }) => Number(isForFirmware)],
  GetVersion: [
    'bp',
    (device, id: number, into: Uint8Array) => {
      into.set(firmwareBytes(device, id === DONGLE), 6);
    },
  ],
};

const PROGRESS = 10;
const PROGRESS_EVERY = 50;

function updateFirmware(device: Device, _id: number, file: Uint8Array | null): number {
  if (!file?.length) return status.invalidParam;
  const { faults } = device.connection.controller;
  let progress = 0;
  const timer = setInterval(() => {
    progress += PROGRESS;
    const failure = faults.updateStatus;
    if (device.connection.isLost || (failure && progress > 50)) {
      clearInterval(timer);
      return device.reportFirmware(progress, failure ?? status.updateFailed);
    }
    device.reportFirmware(progress, status.success);
    if (progress < 100) return;
    clearInterval(timer);
    device.connection.port.renew();
    device.connection.port.restart();
  }, PROGRESS_EVERY);
  return status.started;
}

export const build2: Table = {
  ...shared,
  ...recorded('DPadParam'),
  ...recorded('GamepadParam'),
  ...numbers((verb) => `${verb}ReportRate`, 'ReportRate', 'w', [2]),
  GetDeviceType: [
    'p',
    ({ memory, connectable }, into: Uint8Array) =>
      fill(memory.isPlain ? undefined : Uint8Array.of(0, connectable.type ?? 0), into),
  ],
  RecordMacro: [
    'bb',
    ({ memory }, key: number, state: number) => {
      memory.recordMacro(state === 0 ? key : undefined);
    },
  ],
  SetCustomCalibration: [
    'bb',
    ({ connection }, command: number, parts: number) => {
      const { calibration } = connection.controller;
      if (command === 0) calibration.begin(parts);
      else calibration.end(command === 1);
    },
  ],
  GetCustomCalibration: [
    'pp',
    ({ connection }, state: Uint8Array, passed: Uint8Array) => {
      const { calibration } = connection.controller;
      // These end it themselves once the motion sensor has been measured.
      if (calibration.isOn && calibration.passed & MOTION_SENSOR) calibration.end(true);
      const { isOn, passed: bits } = calibration;
      return fill(Uint8Array.of(Number(isOn), bits), state, passed);
    },
  ],
  UpdateFirmware: ['ipusu', updateFirmware],
};
