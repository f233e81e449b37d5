import { existsSync, readFileSync } from 'node:fs';
import {
  copyRecord,
  numberFunctions,
  receiverVersion,
  status,
  writeRecord,
  type Device,
  type FunctionTable,
} from './exported.ts';

/** The functions for a record of numbers. `types` has a letter for each: b for 8 bits, w for 16, and u for 32. */
const screenFunctionsFor = (kind: string, types: string): FunctionTable =>
  numberFunctions(kind, types, { getter: `${kind}Get`, setter: `${kind}Set` });

/** The record with the file of the player's picture on the screen. It only exists while there is one. */
const WALLPAPER = 'Wallpaper';

/** The functions for the screen and the lights of the P6S' stand. */
const standFunctions: FunctionTable = {
  ...screenFunctionsFor('ScreenThemeColor', 'wbb'),
  ...screenFunctionsFor('ScreenBrightness', 'b'),
  ...screenFunctionsFor('ScreenSleepTime', 'u'),
  StandLightGet: [
    'p',
    ({ memory }, buffer: Uint8Array) => copyRecord(memory.findReadable('StandLight'), buffer),
  ],
  StandLightSet: ['p', (device, record: Uint8Array) => writeRecord(device, 'StandLight', record)],
  /** Shows the picture in a file on the screen. The bench ignores the other two arguments. */
  ScreenWallpaperSet: [
    'sii',
    ({ memory }, path: string) => {
      if (!existsSync(path)) return status.notFound;
      memory.records.set(WALLPAPER, Uint8Array.from(readFileSync(path)));
    },
  ],
  ScreenWallpaperReset: [
    '',
    ({ memory }) => {
      memory.records.delete(WALLPAPER);
    },
  ],
};

/** A command of `P6S_Execute` or `Z9XS_Execute`. Returns the response, or undefined if the command fails. */
type Command = (device: Device, action: number, input: Uint8Array) => Uint8Array | undefined;

/** The actions of a command. */
const QUERY = 0;
const WRITE = 1;
const RESET = 2;
/** Only for the command SLOT, in place of RESET: selects the slot that all other commands read and write. */
const SELECT_FOR_ACCESS = 2;
/** Commands count the slots from 0. */
const SLOT_COUNT = 5;
/** One step of a stick's centre. The rim of the stick is at 1. */
const CENTRE_STEP = 0.01;

/** Creates a command that returns, writes or resets a record. Its input begins with the item, such as a key. */
const recordCommand =
  (kind: string): Command =>
  (device, action, input) => {
    const { memory } = device;
    const [item = 0] = input;
    if (action === QUERY) return memory.findReadable(kind, item);
    if (action === WRITE) writeRecord(device, kind, input);
    if (action === RESET) memory.reset(kind, item);
    return memory.find(kind, item);
  };

const HEARTBEAT = 96;
const CALIBRATE_FINELY = 98;
const KEY_MAPPING = 99;
const GYRO_SETTINGS = 100;
const STICK_SETTINGS = 101;
const STICK_CENTRE = 251;
const SLOT = 252;
const PROFILE_NAME = 253;

const commandsP6S: Readonly<Record<number, Command>> = {
  [HEARTBEAT]: () => new Uint8Array(),
  /** Not simulated: all three states are 0. */
  [CALIBRATE_FINELY]: () => new Uint8Array(3),
  [KEY_MAPPING]: recordCommand('KeyAdvanceMapping'),
  [GYRO_SETTINGS]: recordCommand('MotionAdvanceConfig'),
  [STICK_SETTINGS]: recordCommand('StickAdvanceConfig'),

  [STICK_CENTRE]({ connection }, action, input) {
    const [isRightStick = 0, xSteps = 0, ySteps = 0] = Int8Array.from(input);
    const offset = { x: xSteps * CENTRE_STEP, y: ySteps * CENTRE_STEP };
    if (action === WRITE) connection.controller.shiftCentre(isRightStick ? 'rs' : 'ls', offset);
    return input;
  },

  /** Opens a slot, returns the open one, or selects one for access. Plain controllers don't return the open slot. */
  [SLOT]({ memory }, action, [slotIndex = 0]) {
    const isHidden = memory.isPlain && action === QUERY;
    if (isHidden || slotIndex >= SLOT_COUNT) return undefined;
    if (action === SELECT_FOR_ACCESS) {
      memory.accessSlot = slotIndex + 1;
      return Uint8Array.of(slotIndex);
    }
    if (action === WRITE) memory.openSlot = slotIndex + 1;
    return Uint8Array.of(memory.openSlot - 1);
  },

  /** Reads or writes the name of a profile. The input and the response begin with the slot. */
  [PROFILE_NAME]({ memory }, action, input) {
    const slotIndex = input[0]!;
    const slot = slotIndex + 1;
    const record = memory.find('ProfileName', 0, slot);
    if (action === WRITE) record?.set(input);
    // Plain controllers accept names, but never return them.
    const response = action === QUERY ? memory.findReadable('ProfileName', 0, slot) : record;
    return response?.with(0, slotIndex);
  },
};

/** The commands of `Z9XS_Execute`. They have no action: each code only reads, or only writes. */
const commandsZ9XS: Readonly<Record<number, Command>> = {
  49: (device, _, input) => recordCommand('GyroParam')(device, WRITE, input),
  50: recordCommand('GyroParam'),
  51: (device, _, input) => recordCommand('StickCurve')(device, WRITE, input),
  52: recordCommand('StickCurve'),
  /** The firmware version of the receiver, which a plain controller doesn't return. */
  53: (device) => (device.memory.isPlain ? undefined : Uint8Array.from(receiverVersion(device))),
};

const EMPTY = new Uint8Array();

/** Copies a command's response into the program's buffer. Without a response, the command has failed. */
function copyResponse(response: Uint8Array | undefined, buffer: Uint8Array): number | void {
  if (!response) return status.invalidParam;
  buffer.set(response);
}

/** The functions that take no handle, by the only model with which they work. */
export const modelFunctionsOfBuild2 = {
  Z9XS: {
    Z9XS_Execute: [
      'bpupu',
      (device, code: number, input: Uint8Array | null, _length: number, responseBuffer: Uint8Array) => {
        const response = commandsZ9XS[code]?.(device, QUERY, input ?? EMPTY);
        return copyResponse(response, responseBuffer);
      },
    ],
  },
  P6S: {
    ...standFunctions,
    P6S_Execute: [
      'bbpupu',
      (
        device,
        code: number,
        action: number,
        input: Uint8Array | null,
        _length: number,
        responseBuffer: Uint8Array,
      ) => {
        const response = commandsP6S[code]?.(device, action, input ?? EMPTY);
        // Plain controllers only respond to queries. All other commands just succeed or fail.
        const isResponseHidden = device.memory.isPlain && action !== QUERY;
        return copyResponse(response && isResponseHidden ? EMPTY : response, responseBuffer);
      },
    ],
  },
} satisfies Record<string, FunctionTable>;
