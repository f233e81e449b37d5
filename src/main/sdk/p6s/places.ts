import { commanded, numbers, type Library } from '../build2/places.ts';
import { place, type Place } from '../places.ts';

export const standLight = place<Library>(
  6,
  (library, handle) => library.StandLightGet(handle),
  (library, handle, bytes) => library.StandLightSet(handle, bytes),
);
export const screen = [
  numbers(
    [2, 1, 1] as const,
    (library, handle) => library.ScreenThemeColorGet(handle),
    (library, handle, h, s, v) => library.ScreenThemeColorSet(handle, h, s, v),
  ),
  numbers(
    [1] as const,
    (library, handle) => library.ScreenBrightnessGet(handle),
    (library, handle, value) => library.ScreenBrightnessSet(handle, value),
  ),
  numbers(
    [4] as const,
    (library, handle) => library.ScreenSleepTimeGet(handle),
    (library, handle, value) => library.ScreenSleepTimeSet(handle, value),
  ),
];

const QUERY = 0;
const WRITE = 1;
const recordOf =
  (size: number, command: number) =>
  (item: number): Place<Library> =>
    commanded(size, {
      execute: 'executeP6S',
      read: [command, QUERY],
      write: [command, WRITE],
      question: new Uint8Array(size).with(0, item),
    });

export const key = recordOf(10, 99);
export const motion = recordOf(52, 100);
export const stick = recordOf(54, 101);
/** Unlike the others, a name is asked for by its slot, whichever slot is selected. */
export const name = recordOf(33, 253);
