import { existsSync, readFileSync } from 'node:fs';
import { fill, firmwareBytes, numbers, status, store, type Device, type Table } from './exported.ts';

const screen = (kind: string, letters: string, sizes: number[]): Table =>
  numbers((verb) => `${kind}${verb}`, kind, letters, sizes);

/** The only records that a whole file is one of. */
const WALLPAPER = 'Wallpaper';

const screenFunctions: Table = {
  ...screen('ScreenThemeColor', 'wbb', [2, 1, 1]),
  ...screen('ScreenBrightness', 'b', [1]),
  ...screen('ScreenSleepTime', 'u', [4]),
  StandLightGet: ['p', ({ memory }, into: Uint8Array) => fill(memory.tell('StandLight'), into)],
  StandLightSet: ['p', (device, record: Uint8Array) => store(device, 'StandLight', record)],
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

/** What a command does with its input, and what it answers. */
type Command = (device: Device, action: number, input: Uint8Array) => Uint8Array | undefined;

const QUERY = 0;
const WRITE = 1;
const RESET = 2;
/** With slots, the same number means something else. */
const SELECT = 2;
const SLOTS = 5;
/** How far a stick's centre goes at once. */
const CENTRE_STEP = 0.01;

const commanded =
  (kind: string): Command =>
  (device, action, input) => {
    if (action === WRITE) store(device, kind, input);
    if (action === RESET) device.memory.reset(kind, input[0]!);
    return device.memory[action === QUERY ? 'tell' : 'find'](kind, input[0]);
  };

const commandsP6S: Readonly<Record<number, Command>> = {
  96: () => new Uint8Array(),
  98: () => new Uint8Array(3),
  99: commanded('KeyAdvanceMapping'),
  100: commanded('MotionAdvanceConfig'),
  101: commanded('StickAdvanceConfig'),
  251({ connection }, action, input) {
    const [stick = 0, x = 0, y = 0] = Int8Array.from(input);
    const by = { x: x * CENTRE_STEP, y: y * CENTRE_STEP };
    if (action === WRITE) connection.controller.moveCentre(stick ? 'rs' : 'ls', by);
    return input;
  },
  /** Which slot is active, and which one is read and written. */
  252({ memory }, action, [slot = 0]) {
    if (slot >= SLOTS || (memory.isPlain && action === QUERY)) return undefined;
    if (action === WRITE) memory.activeSlot = slot + 1;
    if (action === SELECT) memory.accessSlot = slot + 1;
    return Uint8Array.of((action === SELECT ? memory.accessSlot : memory.activeSlot) - 1);
  },
  253({ memory }, action, input) {
    const slot = input[0]! + 1;
    if (action === WRITE) memory.find('ProfileName', 0, slot)?.set(input);
    return memory[action === QUERY ? 'tell' : 'find']('ProfileName', 0, slot)?.with(0, input[0]!);
  },
};

const commandsZ9XS: Readonly<Record<number, Command>> = {
  49: (device, _, input) => commanded('GyroParam')(device, WRITE, input),
  50: commanded('GyroParam'),
  51: (device, _, input) => commanded('StickCurve')(device, WRITE, input),
  52: commanded('StickCurve'),
  53: (device) => (device.memory.isPlain ? undefined : Uint8Array.from(firmwareBytes(device, true))),
};

const NOTHING = new Uint8Array();

function carryOut(answer: Uint8Array | undefined, response: Uint8Array): number | void {
  if (!answer) return status.invalidParam;
  response.set(answer);
}

/** For the only device of a model. */
export const ofModel = {
  Z9XS: {
    Z9XS_Execute: [
      'bpupu',
      (device, code: number, input: Uint8Array | null, _length: number, response: Uint8Array) =>
        carryOut(commandsZ9XS[code]?.(device, QUERY, input ?? NOTHING), response),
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
        const answer = commandsP6S[code]?.(device, action, input ?? NOTHING);
        // Only what was asked for has to be in it.
        const isBare = answer && device.memory.isPlain && action !== QUERY;
        return carryOut(isBare ? NOTHING : answer, response);
      },
    ],
  },
} satisfies Record<string, Table>;
