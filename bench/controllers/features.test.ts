import { expect, it } from 'vitest';
import type { Profile } from '#common/records/profile.ts';
import {
  getDefaultProfileZ9CE,
  lightProfileResolverZ9CE,
  profileResolverZ9CE,
} from '#main/hid/families/z9ce.ts';
import {
  getDefaultProfileH5ProCE,
  lightProfileResolverH5ProCE,
  profileResolverH5ProCE,
} from '#main/hid/families/h5-pro-ce.ts';
import {
  getDefaultProfileW4_8K,
  lightProfileResolverW4_8K,
  profileResolverW4_8K,
} from '#main/hid/families/w4-8k.ts';
import { ask, readImage, openController, plugInAndOpen, passTime, useFakeClock } from './bench.fixture.ts';
import { controllers, plugIn } from './index.ts';

useFakeClock();

it.each([
  ['Z9CE', profileResolverZ9CE, getDefaultProfileZ9CE, lightProfileResolverZ9CE],
  ['H5ProCE', profileResolverH5ProCE, getDefaultProfileH5ProCE, lightProfileResolverH5ProCE],
  ['W4_8K', profileResolverW4_8K, getDefaultProfileW4_8K, lightProfileResolverW4_8K],
])('%s has the program’s defaults after a factory reset', (model, profiles, getDefault, lights) => {
  plugIn({ model });
  const factory = [...readImage('4')];
  const factoryProfile = profiles.fromBytes(factory);
  // The defaults also have members that an image can't store.
  const defaults = profiles.fromBytes(profiles.fromModel(getDefault(), factory)) as Profile;
  const { BasicInfo, Sticks, KeyProfiles } = defaults;
  const { key, curve, deadzone } = KeyProfiles.R2!;
  expect(factoryProfile).toMatchObject({ ProfileName: 'Profile 4', BasicInfo, Sticks });
  expect(factoryProfile).toMatchObject({
    KeyProfiles: { FL1: KeyProfiles.FL1, R2: { key, curve, deadzone } },
  });
  expect(lights.fromBytes([...readImage('Light')])).toMatchObject({
    Light: { Animation5: { color: { home: { h: 0, s: 0, v: 100 } } }, RaiseWakeUp: true, StandbyTime: 10 },
  });
});

it('shows games the keys as the profile in the open slot maps them', async () => {
  const { inputReports, send } = await plugInAndOpen('Z9CE');
  const [CRO, TRI] = [120, 12];
  const keys = async (): Promise<number[]> => {
    await passTime(5);
    return [inputReports.at(-1)![5]!, inputReports.at(-1)![58]!];
  };
  ask('POST /controllers/ID/input', { press: ['CRO'] });
  expect(await keys()).toEqual([0x28, 0x28]);
  await send(15, 3, 1, 0, CRO + 2, 2, 1, TRI);
  expect(await keys()).toEqual([0x88, 0x28]);
  await send(15, 7, 2);
  expect(await keys()).toEqual([0x28, 0x28]);
});

it('records a macro until its key is pressed', async () => {
  const { inputReports, replies, send } = await plugInAndOpen('H5ProCE');
  const [FR2, AT] = [32, 683];
  await send(15, 22, FR2, 1);
  expect(inputReports.at(-1)![53]).toBe(FR2);
  for (const [step, ms] of [
    [{ press: ['CRO'] }, 300],
    [{ release: ['CRO'] }, 20],
    [{ press: ['L2'] }, 40],
    [{ release: ['L2'], press: ['FR2'] }, 5],
  ] as const) {
    ask('POST /controllers/ID/input', step);
    await passTime(ms);
  }
  expect(inputReports.at(-1)![53]).toBe(0);
  expect([...replies.at(-1)!.subarray(1, 7)]).toEqual([15, 1, (AT + 7) >> 8, (AT + 7) & 255, 0, 162]);
  const steps = { CRO: [9, 1, 44, 0, 20], L2: [19, 0, 40, 0, 0] };
  expect([...readImage('1').subarray(AT + 7, AT + 22)]).toEqual([1, 0, 0, 2, ...steps.CRO, ...steps.L2, 0]);
});

it('calibrates the sticks and triggers that are moved', async () => {
  const { inputReports, send } = await plugInAndOpen('W4_8K');
  const state = async (): Promise<number[]> => {
    await passTime(50);
    return [...inputReports.at(-1)!.subarray(31, 33)];
  };
  expect(await state()).toEqual([1, 0]);
  await send(15, 254, 0, 15);
  for (const LeftTrigger of [255, 0, 255, 0, 255, 0]) ask('POST /controllers/ID/input', { LeftTrigger });
  expect(await state()).toEqual([0, 4]);
  ask('POST /controllers/ID/input', { circle: true });
  await passTime(3500);
  expect(await state()).toEqual([0, 7]);
  await send(15, 254, 1, 0);
  expect(await state()).toEqual([1, 7]);
});

it('restarts when a profile needs another USB mode for its report rate', async () => {
  const { entry, replies, errors, send } = await plugInAndOpen('W4_8K');
  await send(15, 3, 1, 0, 46, 1, 5);
  await passTime(100);
  expect(replies.map((report) => report[1])).toContain(224);
  expect([errors.length, controllers()]).toEqual([1, []]);
  await passTime(600);
  expect(controllers()).toEqual([entry]);
  const { inputReports } = await openController(entry.path);
  await passTime(1000);
  expect(Math.abs(inputReports.length - 8000)).toBeLessThan(100);
});

it('keeps the report rate with which it was plugged in, whatever its profile says', async () => {
  const { path } = plugIn({ model: 'W4_8K', reportRate: 100 });
  await passTime(100);
  const { inputReports, send } = await openController(path);
  const [RATE_500, RATE_8000] = [1, 5];
  for (const rate of [RATE_500, RATE_8000]) await send(15, 3, 1, 0, 46, 1, rate);
  inputReports.length = 0;
  await passTime(1000);
  expect(Math.abs(inputReports.length - 100)).toBeLessThan(3);
});
