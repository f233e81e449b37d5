import { expect, it, vi } from 'vitest';
import type { Library } from '../build2/stored-records.ts';
import {
  key,
  motion,
  queryFineCalibration,
  sendFineCalibration,
  slotName,
  stick,
  stickCentre,
} from './stored-records.ts';

const executeP6S = vi.fn<Library['executeP6S']>();
const library = { executeP6S } as unknown as Library;

it.each<[string, run: () => Promise<unknown>, codes: number[], size: number, inputStart: number[]]>([
  ['reads a stick', () => stick(1).read(library, 0), [101, 0], 54, [1]],
  ['resets a key', () => key(36).reset(library), [99, 2], 10, [36]],
  ['resets a use of the gyro', () => motion(1).reset(library), [100, 2], 52, [1]],
  ['resets a stick', () => stick(0).reset(library), [101, 2], 54, [0]],
  ['reads where a stick rests', () => stickCentre(1).read(library, 0), [251, 0], 3, [1]],
  ['reads the name of a slot', () => slotName(4).read(library, 0), [253, 0], 33, [4]],
  ['calibrates in steps', () => sendFineCalibration(library, 1, 2, 3), [98, 1], 3, [1, 2, 3]],
  ['reads the progress of that', () => queryFineCalibration(library, 0, 2, 0), [98, 0], 3, [0, 2]],
])('%s', async (_, run, codes, size, inputStart) => {
  const record = Uint8Array.from({ length: size }, (_, index) => index);
  executeP6S.mockResolvedValueOnce(new Uint8Array(64).fill(9).map((rest, index) => record[index] ?? rest));
  expect(await run()).toEqual(record);
  expect(executeP6S.mock.lastCall).toEqual([
    codes,
    Uint8Array.from({ length: size }, (_, index) => inputStart[index] ?? 0),
  ]);
  executeP6S.mockResolvedValueOnce(null);
  expect(await run()).toBeNull();
});
