import { commandRecord, numbersRecord, type Library } from '../build2/stored-records.ts';
import { storedRecord, type StoredRecord } from '../stored-records.ts';

export const standLight = storedRecord<Library>(
  6,
  (library, handle) => library.StandLightGet(handle),
  (library, handle, bytes) => library.StandLightSet(handle, bytes),
);
export const screen = {
  themeColor: numbersRecord(
    [2, 1, 1] as const,
    (library, handle) => library.ScreenThemeColorGet(handle),
    (library, handle, h, s, v) => library.ScreenThemeColorSet(handle, h, s, v),
  ),
  brightness: numbersRecord(
    [1] as const,
    (library, handle) => library.ScreenBrightnessGet(handle),
    (library, handle, value) => library.ScreenBrightnessSet(handle, value),
  ),
  sleepTime: numbersRecord(
    [4] as const,
    (library, handle) => library.ScreenSleepTimeGet(handle),
    (library, handle, value) => library.ScreenSleepTimeSet(handle, value),
  ),
};

/** The actions of a command. */
const [READ, WRITE, RESET] = [0, 1, 2];

/** The input that reads or resets a record: as long as the record, with its id in the first byte. */
const queryFor = (size: number, id: number): Uint8Array => new Uint8Array(size).with(0, id);

/** Resolves to an answer as long as the input, or to null if the controller refuses. */
const runCommand = async (library: Library, codes: readonly number[], input: Uint8Array) =>
  (await library.executeP6S(codes, input))?.subarray(0, input.length) ?? null;

/** For the records that one command reads and writes. The result takes the id of one of them. */
const recordsOfCommand =
  (size: number, command: number) =>
  (id: number): StoredRecord<Library> =>
    commandRecord(size, {
      execute: 'executeP6S',
      read: [command, READ],
      write: [command, WRITE],
      query: queryFor(size, id),
    });

/** The same for records that the controller can reset to its own defaults. */
const resettableRecordsOfCommand = (size: number, command: number) => (id: number) => ({
  ...recordsOfCommand(size, command)(id),
  reset: (library: Library) => runCommand(library, [command, RESET], queryFor(size, id)),
});

export const key = resettableRecordsOfCommand(10, 99);
export const motion = resettableRecordsOfCommand(52, 100);
export const stick = resettableRecordsOfCommand(54, 101);
/** How far from its middle a stick rests. Writing the record moves that point by so many steps. */
export const stickCentre = recordsOfCommand(3, 251);
/** The name of a slot. Unlike other records, it's selected by its id, whichever slot is selected. */
export const slotName = recordsOfCommand(33, 253);

/**
 * What to do, with which part, and up to which step. The answer has the state, and the number of steps on the left
 * and on the right.
 */
type FineCalibration = [action: number, part: number, step: number];
const FINE_CALIBRATION = 98;
export const sendFineCalibration = (library: Library, ...request: FineCalibration) =>
  runCommand(library, [FINE_CALIBRATION, WRITE], Uint8Array.from(request));
export const queryFineCalibration = (library: Library, ...request: FineCalibration) =>
  runCommand(library, [FINE_CALIBRATION, READ], Uint8Array.from(request));
