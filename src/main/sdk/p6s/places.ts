import { commanded, numbers, type Library } from '../build2/places.ts';
import { place, type Place } from '../places.ts';

export const standLight = place<Library>(
  6,
  (library, handle) => library.StandLightGet(handle),
  (library, handle, bytes) => library.StandLightSet(handle, bytes),
);
export const screen = {
  themeColor: numbers(
    [2, 1, 1] as const,
    (library, handle) => library.ScreenThemeColorGet(handle),
    (library, handle, h, s, v) => library.ScreenThemeColorSet(handle, h, s, v),
  ),
  brightness: numbers(
    [1] as const,
    (library, handle) => library.ScreenBrightnessGet(handle),
    (library, handle, value) => library.ScreenBrightnessSet(handle, value),
  ),
  sleepTime: numbers(
    [4] as const,
    (library, handle) => library.ScreenSleepTimeGet(handle),
    (library, handle, value) => library.ScreenSleepTimeSet(handle, value),
  ),
};

const [QUERY, WRITE, RESET] = [0, 1, 2];
const questionFor = (size: number, item: number): Uint8Array => new Uint8Array(size).with(0, item);

/** Gives the record in the answer, or null when the controller refuses. */
const run = async (library: Library, codes: readonly number[], input: Uint8Array) =>
  (await library.executeP6S(codes, input))?.subarray(0, input.length) ?? null;

const recordOf =
  (size: number, command: number) =>
  (item: number): Place<Library> =>
    commanded(size, {
      execute: 'executeP6S',
      read: [command, QUERY],
      write: [command, WRITE],
      question: questionFor(size, item),
    });

/** The controller itself knows what such a record was at first. */
const resettable = (size: number, command: number) => (item: number) => ({
  ...recordOf(size, command)(item),
  reset: (library: Library) => run(library, [command, RESET], questionFor(size, item)),
});

export const key = resettable(10, 99);
export const motion = resettable(52, 100);
export const stick = resettable(54, 101);
/** How far from its middle a stick rests. Writing moves it by so many steps. */
export const centre = recordOf(3, 251);
/** Unlike the others, a name is asked for by its slot, whichever slot is selected. */
export const name = recordOf(33, 253);

/** What to do, with which part, and up to which step. Both give the state, and the steps on the left and the right. */
type FineCalibration = [action: number, part: number, step: number];
const FINE_CALIBRATION = 98;
export const sendFineCalibration = (library: Library, ...wish: FineCalibration) =>
  run(library, [FINE_CALIBRATION, WRITE], Uint8Array.from(wish));
export const queryFineCalibration = (library: Library, ...wish: FineCalibration) =>
  run(library, [FINE_CALIBRATION, QUERY], Uint8Array.from(wish));
