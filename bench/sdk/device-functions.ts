import { lowByteFirst } from '../controllers/bytes.ts';
import { VENDOR_ID } from '../controllers/devices.ts';
import { MACRO_STEP_LENGTH, MAPPING_AT } from '../controllers/native/records.ts';
import {
  controllerVersion,
  copyRecord,
  numberFunctions,
  receiverVersion,
  recordFunctions,
  status,
  writeRecord,
  type Device,
  type FunctionTable,
} from './exported.ts';

/** A step with this index deletes all steps. */
const CLEAR_MACRO = 255;

const macroFunctions: FunctionTable = {
  GetMacroStep: [
    'bbp',
    ({ memory }, keyCode: number, stepIndex: number, buffer: Uint8Array) => {
      // On the oldest controllers, the macro of a mapped key can't be read.
      const isMapped = Boolean(memory.find('KeyMappingHSV', keyCode)?.[MAPPING_AT]);
      if (memory.isPlain && memory.model.build === 1 && isMapped) return status.invalidParam;
      const stepAndFollowing = memory.find('Macro', keyCode)?.subarray(stepIndex * MACRO_STEP_LENGTH);
      return copyRecord(stepAndFollowing, buffer);
    },
  ],
  SetMacroStep: [
    'p',
    ({ memory }, step: Uint8Array) => {
      const [keyCode = 0, stepIndex = 0, trigger = 0] = step;
      const macro = memory.find('Macro', keyCode);
      if (!macro) return status.invalidParam;
      if (stepIndex === CLEAR_MACRO) {
        // Deletes all steps of the macro, but not what starts it.
        macro.fill(0).set([keyCode, 0, trigger]);
        return;
      }
      const stepAt = stepIndex * MACRO_STEP_LENGTH;
      if (stepAt >= macro.length) return status.invalidParam;
      macro.set(step, stepAt);
    },
  ],
};

/** In per cent. */
const BATTERY_LEVEL = 80;
/** While the battery is charging, most models return this instead of the level. The others add the flag to it. */
const CHARGING = 255;
const CHARGING_FLAG = 128;
/** The last byte of a MAC address is the controller's number on the bench. */
const MAC_PREFIX = [0x54, 0x4f, 0x56, 0, 0];
/** Controllers of build 2 return this theme: only their type tells which edition they are. */
const NO_THEME = 9;

/** The state of the battery: its level, or that it's charging. A cable always charges it. */
function batteryState({ memory, variant }: Device): number {
  if (variant.mode !== 'Wired') return BATTERY_LEVEL;
  return memory.model.reportsLevelWhileCharging ? CHARGING_FLAG + BATTERY_LEVEL : CHARGING;
}

/** Returns the bytes that GetDeviceInfo gives the program. `type` and `theme` tell which edition the controller is. */
function deviceInfo(device: Device): Uint8Array {
  const { memory, variant, connection } = device;
  const { type = 0, theme = NO_THEME, mode } = variant;
  // Ids are such as P6S-1.
  const [, controllerNumber] = connection.controller.id.split('-');
  const mac = [...MAC_PREFIX, Number(controllerNumber)];
  const needsReceiverVersion = memory.model.returnsReceiverVersion && mode === 'Wireless';
  const version = needsReceiverVersion ? receiverVersion(device) : controllerVersion(device);
  return Uint8Array.of(type, ...version, ...mac, batteryState(device), theme);
}

/** How long a controller takes to change its input reports, in ms. */
const INPUT_DELAY = 30;

const commonFunctions: FunctionTable = {
  ...recordFunctions('KeyMappingHSV', ['set', 'item']),
  ...macroFunctions,
  ...recordFunctions('StickCurveHSV', ['item', 'set']),
  ...recordFunctions('TriggerParam', ['item']),
  ...recordFunctions('VibrateLevel'),
  ...recordFunctions('LightParam'),
  ...recordFunctions('LightColorHSV', ['item']),
  GetDeviceInfo: ['p', (device, buffer: Uint8Array) => copyRecord(deviceInfo(device), buffer)],
  GetHardwareID: [
    'pp',
    ({ variant }, productIdBuffer: Uint8Array, vendorIdBuffer: Uint8Array) => {
      const ids = [...lowByteFirst(variant.productId), ...lowByteFirst(VENDOR_ID)];
      return copyRecord(Uint8Array.from(ids), productIdBuffer, vendorIdBuffer);
    },
  ],
  /** Turns the input reports on or off, and selects which controls they have. */
  SetGamepadStateReport: [
    'b',
    ({ memory, connection }, inputMode: number) => {
      const changeMode = (): void => {
        memory.inputMode = inputMode;
        connection.controller.applyProfile();
      };
      setTimeout(changeMode, INPUT_DELAY);
    },
  ],
  SetISPMode: ['b', ({ connection }) => connection.port.enterUpdateMode()],
};

/** Where the record DPadParam has the code of the key whose macro is being recorded, or 0. */
const RECORDED_KEY_AT = 5;
/** Asks for the firmware version of the receiver. */
const RECEIVER_ID = 2;
/** Where the buffer of GetVersion has the version. */
const VERSION_AT = 6;

export const build1: FunctionTable = {
  ...commonFunctions,
  ...recordFunctions('StickMapping', ['item']),
  ...recordFunctions('DPadParam'),
  ...recordFunctions('MotionSenseCurveHSV', ['set']),
  ...recordFunctions('MotionSenseMapping'),
  /** Writes the settings of the D-pad, and also starts and ends the recording of a macro. */
  SetDPadParam: [
    'p',
    (device, record: Uint8Array) => {
      const { memory } = device;
      const keyBefore = memory.find('DPadParam')![RECORDED_KEY_AT];
      const newKey = record[RECORDED_KEY_AT];
      const result = writeRecord(device, 'DPadParam', record);
      if (newKey === keyBefore) return result;
      if (newKey) memory.recordMacro(newKey);
      else memory.endRecording();
      return result;
    },
  ],
  SaveConfigPage: ['', () => status.success],
  IsFirmwareUpdateSupported: ['', ({ isForFirmware }) => Number(isForFirmware)],
  GetVersion: [
    'bp',
    (device, id: number, buffer: Uint8Array) => {
      const version = id === RECEIVER_ID ? receiverVersion(device) : controllerVersion(device);
      buffer.set(version, VERSION_AT);
    },
  ],
};

/** The progress of a firmware update, in per cent, and the time between two reports, in ms. */
const PROGRESS_STEP = 10;
const PROGRESS_INTERVAL = 50;
/** If an update must fail, it does so at this progress, in per cent. */
const FAILURE_PROGRESS = 60;

/** Installs firmware in the background. With the fault `updateStatus`, the installation fails halfway. */
function updateFirmware(device: Device, _id: number, file: Uint8Array | null): number {
  if (!file?.length) return status.invalidParam;
  const { connection } = device;
  const { updateStatus: requestedFailure } = connection.controller.faults;
  let progress = 0;
  const timer = setInterval(() => {
    progress += PROGRESS_STEP;
    const mustFailNow = requestedFailure !== undefined && progress >= FAILURE_PROGRESS;
    if (connection.isDisconnected || mustFailNow) {
      clearInterval(timer);
      device.reportUpdate(progress, requestedFailure ?? status.updateFailed);
      return;
    }
    device.reportUpdate(progress, status.success);
    if (progress < 100) return;
    clearInterval(timer);
    connection.port.installNewestFirmware();
    connection.port.restartController();
  }, PROGRESS_INTERVAL);
  return status.started;
}

/** The bit of the motion sensor among the calibrated parts. */
const MOTION_SENSOR = 16;

export const build2: FunctionTable = {
  ...commonFunctions,
  ...recordFunctions('DPadParam'),
  ...recordFunctions('GamepadParam'),
  ...numberFunctions('ReportRate', 'w', { getter: 'GetReportRate', setter: 'SetReportRate' }),
  GetDeviceType: [
    'p',
    ({ memory, variant }, buffer: Uint8Array) =>
      copyRecord(memory.isPlain ? undefined : Uint8Array.of(0, variant.type ?? 0), buffer),
  ],
  RecordMacro: [
    'bb',
    ({ memory }, keyCode: number, state: number) => {
      const isStart = state === 0;
      if (isStart) memory.recordMacro(keyCode);
      else memory.endRecording();
    },
  ],
  /** Starts a calibration of `parts` (action 0), ends it and keeps its result (1), or cancels it (all others). */
  SetCustomCalibration: [
    'bb',
    ({ connection }, action: number, parts: number) => {
      const { calibration } = connection.controller;
      if (action === 0) calibration.start(parts);
      else calibration.end(action === 1);
    },
  ],
  GetCustomCalibration: [
    'pp',
    ({ connection }, stateBuffer: Uint8Array, partsBuffer: Uint8Array) => {
      const { calibration } = connection.controller;
      // These controllers end the calibration of the motion sensor by themselves.
      const isSensorCalibrated = (calibration.calibratedParts & MOTION_SENSOR) !== 0;
      if (calibration.isRunning && isSensorCalibrated) calibration.end(true);
      const { isRunning, calibratedParts } = calibration;
      return copyRecord(Uint8Array.of(Number(isRunning), calibratedParts), stateBuffer, partsBuffer);
    },
  ],
  UpdateFirmware: ['ipusu', updateFirmware],
};
