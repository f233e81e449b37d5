import { commandRecord, numbersRecord, type Library } from '../build2/stored-records.ts';
import { storedRecord, type StoredRecord } from '../stored-records.ts';

export const standLight = storedRecord<Library>({
  size: 6,
  read: (library, handle) => library.StandLightGet(handle),
  write: (library, handle, bytes) => library.StandLightSet(handle, bytes),
});
export const screen = {
  themeColor: numbersRecord(
    { h: 2, s: 1, v: 1 },
    (library, handle) => library.ScreenThemeColorGet(handle),
    (library, handle, { h, s, v }) => library.ScreenThemeColorSet(handle, h, s, v),
  ),
  brightness: numbersRecord(
    { value: 1 },
    (library, handle) => library.ScreenBrightnessGet(handle),
    (library, handle, { value }) => library.ScreenBrightnessSet(handle, value),
  ),
  sleepTime: numbersRecord(
    { value: 4 },
    (library, handle) => library.ScreenSleepTimeGet(handle),
    (library, handle, { value }) => library.ScreenSleepTimeSet(handle, value),
  ),
};

const READ = 0;
const WRITE = 1;
const RESET = 2;

/** Runs a command. Resolves to the answer, which is as long as the input, or to null if the controller refuses. */
async function runCommand(
  library: Library,
  codes: readonly [command: number, action: number],
  input: Uint8Array,
): Promise<Uint8Array | null> {
  // The library always returns 64 bytes. Those behind the answer mean nothing.
  const paddedAnswer = await library.executeP6S(codes, input);
  return paddedAnswer && paddedAnswer.subarray(0, input.length);
}

/** Records that the same command reads and writes, such as those of all keys. */
interface RecordKind {
  /** The first code of the command. The second one is `READ`, `WRITE` or `RESET`. */
  command: number;
  size: number;
}

/** The input to read or reset a record is as long as the record, with its id in the first byte. */
function inputWithId({ size }: RecordKind, id: number): Uint8Array {
  return new Uint8Array(size).with(0, id);
}

/** Returns one of the records of this kind. `id` tells which one, such as the code of a key. */
function recordWithId(kind: RecordKind, id: number): StoredRecord<Library> {
  const { command, size } = kind;
  return commandRecord(size, {
    execute: 'executeP6S',
    readCodes: [command, READ],
    writeCodes: [command, WRITE],
    readInput: inputWithId(kind, id),
  });
}

/** Returns a record that the controller can also reset to its own defaults. */
const resettableRecord = (kind: RecordKind, id: number) => ({
  ...recordWithId(kind, id),
  reset: (library: Library) => runCommand(library, [kind.command, RESET], inputWithId(kind, id)),
});

export const key = (keyCode: number) => resettableRecord({ command: 99, size: 10 }, keyCode);
export const motion = (useCode: number) => resettableRecord({ command: 100, size: 52 }, useCode);
export const stick = (stickCode: number) => resettableRecord({ command: 101, size: 54 }, stickCode);
/** The point where a stick rests. Writing the record moves that point by so many steps. */
export const stickCentre = (stickCode: number) => recordWithId({ command: 251, size: 3 }, stickCode);
/** Unlike the other records of a slot, names can be read and written whichever slot is selected. */
export const slotName = (slotIndex: number) => recordWithId({ command: 253, size: 33 }, slotIndex);

/**
 * A request for the fine calibration, which no page uses yet. The answer has three bytes: the state of the calibration,
 * and those of the steps on the left and on the right.
 */
type FineCalibration = [action: number, part: number, step: number];
const FINE_CALIBRATION = 98;
export const sendFineCalibration = (library: Library, ...request: FineCalibration) =>
  runCommand(library, [FINE_CALIBRATION, WRITE], Uint8Array.from(request));
export const queryFineCalibration = (library: Library, ...request: FineCalibration) =>
  runCommand(library, [FINE_CALIBRATION, READ], Uint8Array.from(request));
