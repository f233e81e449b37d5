import { existsSync, readFileSync } from 'node:fs';
import {
  copyRecord,
  firmwareBytes,
  numberFunctions,
  status,
  writeRecord,
  type Device,
  type FunctionTable,
} from './exported.ts';

/** The functions for a record of the screen. Their names end with Get and Set. */
const screenFunctionsFor = (kind: string, types: string, sizes: number[]): FunctionTable =>
  numberFunctions((verb) => `${kind}${verb}`, kind, types, sizes);

/** The record that holds the whole file of the picture on the screen. */
const WALLPAPER = 'Wallpaper';

const screenFunctions: FunctionTable = {
  ...screenFunctionsFor('ScreenThemeColor', 'wbb', [2, 1, 1]),
  ...screenFunctionsFor('ScreenBrightness', 'b', [1]),
  ...screenFunctionsFor('ScreenSleepTime', 'u', [4]),
  StandLightGet: [
    'p',
    ({ memory }, buffer: Uint8Array) => copyRecord(memory.findReadable('StandLight'), buffer),
  ],
  StandLightSet: ['p', (device, record: Uint8Array) => writeRecord(device, 'StandLight', record)],
  ScreenWallpaperSet: [
    'sii',
    ({ memory }, file: string) => {
      if (!existsSync(file)) return status.notFound;
      memory.records.set(WALLPAPER, Uint8Array.from(readFileSync(file)));
    },
  ],
  ScreenWallpaperReset: [
    '',
    ({ memory }) => {
      memory.records.delete(WALLPAPER);
    },
  ],
};

/** Carries out a command, and returns its response. Undefined if it fails. */
type Command = (device: Device, action: number, input: Uint8Array) => Uint8Array | undefined;

const QUERY = 0;
const WRITE = 1;
const RESET = 2;
/** In commands for slots, the code of RESET selects the slot that is read and written. */
const SELECT = 2;
const SLOTS = 5;
/** How far one step moves the centre of a stick. */
const CENTRE_STEP = 0.01;

/** A command that reads, writes or resets one kind of record. */
const recordCommand =
  (kind: string): Command =>
  (device, action, input) => {
    if (action === WRITE) writeRecord(device, kind, input);
    if (action === RESET) device.memory.reset(kind, input[0]!);
    const { memory } = device;
    return action === QUERY ? memory.findReadable(kind, input[0]) : memory.find(kind, input[0]);
  };

const commandsP6S: Readonly<Record<number, Command>> = {
  96: () => new Uint8Array(),
  98: () => new Uint8Array(3),
  99: recordCommand('KeyAdvanceMapping'),
  100: recordCommand('MotionAdvanceConfig'),
  101: recordCommand('StickAdvanceConfig'),
  /** Moves the centre of a stick. */
  251({ connection }, action, input) {
    const [stick = 0, x = 0, y = 0] = Int8Array.from(input);
    const offset = { x: x * CENTRE_STEP, y: y * CENTRE_STEP };
    if (action === WRITE) connection.controller.shiftCentre(stick ? 'rs' : 'ls', offset);
    return input;
  },
  /** Reads or sets the active slot, and the one that is read and written. */
  252({ memory }, action, [slot = 0]) {
    if (slot >= SLOTS || (memory.isPlain && action === QUERY)) return undefined;
    if (action === WRITE) memory.activeSlot = slot + 1;
    if (action === SELECT) memory.accessSlot = slot + 1;
    return Uint8Array.of((action === SELECT ? memory.accessSlot : memory.activeSlot) - 1);
  },
  /** Reads or writes the name of a slot's profile. */
  253({ memory }, action, input) {
    const slot = input[0]! + 1;
    const record = memory.find('ProfileName', 0, slot);
    if (action === WRITE) record?.set(input);
    const readable = action === QUERY ? memory.findReadable('ProfileName', 0, slot) : record;
    return readable?.with(0, input[0]!);
  },
};

const commandsZ9XS: Readonly<Record<number, Command>> = {
  49: (device, _, input) => recordCommand('GyroParam')(device, WRITE, input),
  50: recordCommand('GyroParam'),
  51: (device, _, input) => recordCommand('StickCurve')(device, WRITE, input),
  52: recordCommand('StickCurve'),
  53: (device) => (device.memory.isPlain ? undefined : Uint8Array.from(firmwareBytes(device, true))),
};

const EMPTY = new Uint8Array();

function writeResponse(result: Uint8Array | undefined, response: Uint8Array): number | void {
  if (!result) return status.invalidParam;
  response.set(result);
}

/** The functions that take no handle, by the only model that each works with. */
export const modelFunctionsOfBuild2 = {
  Z9XS: {
    Z9XS_Execute: [
      'bpupu',
      (device, code: number, input: Uint8Array | null, _length: number, response: Uint8Array) =>
        writeResponse(commandsZ9XS[code]?.(device, QUERY, input ?? EMPTY), response),
    ],
  },
  P6S: {
    ...screenFunctions,
    P6S_Execute: [
      'bbpupu',
      (
        device,
        code: number,
        action: number,
        input: Uint8Array | null,
        _length: number,
        response: Uint8Array,
      ) => {
        const result = commandsP6S[code]?.(device, action, input ?? EMPTY);
        // A plain controller only fills in the response to a query.
        const isLeftEmpty = result && device.memory.isPlain && action !== QUERY;
        return writeResponse(isLeftEmpty ? EMPTY : result, response);
      },
    ],
  },
} satisfies Record<string, FunctionTable>;
