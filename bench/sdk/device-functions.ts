import { VENDOR_ID } from '../controllers/devices.ts';
import {
  copyRecord,
  firmwareBytes,
  numberFunctions,
  recordFunctions,
  status,
  writeRecord,
  type Device,
  type FunctionTable,
} from './exported.ts';

const STEP_LENGTH = 16;
/** The index of a step that deletes all others. */
const CLEAR_MACRO = 255;
/** The position of the kind of a key's targets in its record. 0 if the key isn't mapped. */
const TARGET_KIND_AT = 11;
const macroFunctions: FunctionTable = {
  GetMacroStep: [
    'bbp',
    ({ memory }, key: number, index: number, buffer: Uint8Array) => {
      // On the oldest controllers, the macro of a mapped key can't be read.
      const isHidden = memory.model.build === 1 && memory.find('KeyMappingHSV', key)?.[TARGET_KIND_AT];
      if (memory.isPlain && isHidden) return status.invalidParam;
      return copyRecord(memory.find('Macro', key)?.subarray(index * STEP_LENGTH), buffer);
    },
  ],
  SetMacroStep: [
    'p',
    ({ memory }, step: Uint8Array) => {
      const [key = 0, index = 0, trigger = 0] = step;
      const macro = memory.find('Macro', key);
      if (!macro || (index !== CLEAR_MACRO && index * STEP_LENGTH >= macro.length))
        return status.invalidParam;
      if (index === CLEAR_MACRO) macro.fill(0).set([key, 0, trigger]);
      else macro.set(step, index * STEP_LENGTH);
    },
  ],
};

const BATTERY_LEVEL = 80;
/** The battery's state while it is charging. Some models return its level plus the flag instead. */
const CHARGING = 255;
const CHARGING_FLAG = 128;
const MAC_PREFIX = [0x54, 0x4f, 0x56, 0, 0];
const DONGLE_ID = 2;
const MOTION_SENSOR = 16;
/** The theme that controllers of build 2 return. They tell their editions by the type alone. */
const NO_THEME = 9;

/** The record that GetDeviceInfo returns: edition, firmware version, MAC address and battery. */
function deviceInfo(device: Device): Uint8Array {
  const { memory, variant, connection } = device;
  const { type = 0, theme = NO_THEME, mode } = variant;
  const isWired = mode === 'Wired';
  const { reportsLevelWhileCharging, returnsDongleVersion = false } = memory.model;
  const chargingState = reportsLevelWhileCharging ? CHARGING_FLAG + BATTERY_LEVEL : CHARGING;
  const battery = isWired ? chargingState : BATTERY_LEVEL;
  const mac = [...MAC_PREFIX, Number(connection.controller.id.split('-').at(-1))];
  const version = firmwareBytes(device, returnsDongleVersion && !isWired);
  return Uint8Array.of(type, ...version, ...mac, battery, theme);
}

/** How long a controller takes to turn its input on or off, in ms. */
const INPUT_DELAY = 30;

const commonFunctions: FunctionTable = {
  ...recordFunctions('KeyMappingHSV', 'bb', 1),
  ...macroFunctions,
  ...recordFunctions('StickCurveHSV', 'bb'),
  ...recordFunctions('TriggerParam', 'b'),
  ...recordFunctions('VibrateLevel'),
  ...recordFunctions('LightParam'),
  ...recordFunctions('LightColorHSV', 'b'),
  GetDeviceInfo: ['p', (device, buffer: Uint8Array) => copyRecord(deviceInfo(device), buffer)],
  GetHardwareID: [
    'pp',
    ({ variant }, productId: Uint8Array, vendorId: Uint8Array) =>
      copyRecord(
        Uint8Array.from([variant.productId, VENDOR_ID].flatMap((id) => [id & 255, id >> 8])),
        productId,
        vendorId,
      ),
  ],
  SetGamepadStateReport: [
    'b',
    ({ memory, connection }, inputMode: number) => {
      const apply = (): void => {
        memory.inputMode = inputMode;
        connection.controller.followProfile();
      };
      setTimeout(apply, INPUT_DELAY);
    },
  ],
  SetISPMode: ['b', ({ connection }) => connection.port.enterUpdateMode()],
};

/** The position of the key whose macro is being recorded in the record DPadParam. */
const RECORDED_KEY_AT = 5;

export const build1: FunctionTable = {
  ...commonFunctions,
  ...recordFunctions('StickMapping', 'b'),
  ...recordFunctions('DPadParam'),
  ...recordFunctions('MotionSenseCurveHSV', 'b'),
  ...recordFunctions('MotionSenseMapping'),
  /** This record also starts and ends the recording of a macro. */
  SetDPadParam: [
    'p',
    (device, record: Uint8Array) => {
      const key = record[RECORDED_KEY_AT];
      const keyBefore = device.memory.find('DPadParam')![RECORDED_KEY_AT];
      const result = writeRecord(device, 'DPadParam', record);
      if (key !== keyBefore) device.memory.recordMacro(key || undefined);
      return result;
    },
  ],
  SaveConfigPage: ['', () => status.success],
  IsFirmwareUpdateSupported: ['', ({ isForFirmware }) => Number(isForFirmware)],
  GetVersion: [
    'bp',
    (device, id: number, buffer: Uint8Array) => {
      buffer.set(firmwareBytes(device, id === DONGLE_ID), 6);
    },
  ],
};

/** A firmware update reports its progress in steps of 10 %, each after 50 ms. */
const PROGRESS_STEP = 10;
const PROGRESS_INTERVAL = 50;

function updateFirmware(device: Device, _id: number, file: Uint8Array | null): number {
  if (!file?.length) return status.invalidParam;
  const { faults } = device.connection.controller;
  let progress = 0;
  const timer = setInterval(() => {
    progress += PROGRESS_STEP;
    const failure = faults.updateStatus;
    if (device.connection.isDisconnected || (failure && progress > 50)) {
      clearInterval(timer);
      return device.reportFirmware(progress, failure ?? status.updateFailed);
    }
    device.reportFirmware(progress, status.success);
    if (progress < 100) return;
    clearInterval(timer);
    device.connection.port.installNewestFirmware();
    device.connection.port.restart();
  }, PROGRESS_INTERVAL);
  return status.started;
}

export const build2: FunctionTable = {
  ...commonFunctions,
  ...recordFunctions('DPadParam'),
  ...recordFunctions('GamepadParam'),
  ...numberFunctions((verb) => `${verb}ReportRate`, 'ReportRate', 'w', [2]),
  GetDeviceType: [
    'p',
    ({ memory, variant }, buffer: Uint8Array) =>
      copyRecord(memory.isPlain ? undefined : Uint8Array.of(0, variant.type ?? 0), buffer),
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
      if (command === 0) calibration.start(parts);
      else calibration.end(command === 1);
    },
  ],
  GetCustomCalibration: [
    'pp',
    ({ connection }, stateBuffer: Uint8Array, partsBuffer: Uint8Array) => {
      const { calibration } = connection.controller;
      // These controllers end a calibration by themselves once the motion sensor has been measured.
      if (calibration.isRunning && calibration.calibratedParts & MOTION_SENSOR) calibration.end(true);
      const { isRunning, calibratedParts } = calibration;
      return copyRecord(Uint8Array.of(Number(isRunning), calibratedParts), stateBuffer, partsBuffer);
    },
  ],
  UpdateFirmware: ['ipusu', updateFirmware],
};
