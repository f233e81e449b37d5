import { expect, it, vi } from 'vitest';
import { sleep } from '#common/times.ts';
import { deviceEventEmitter } from '#main/events/event-channels.ts';
import { log } from '#main/support/log.ts';
import { plugIn, unplug } from '../controllers/index.ts';
import { askController, connect, storedDevice, recordsOf, pageMocks, useDrivers } from './drivers.fixture.ts';

useDrivers();

const ALWAYS = 1_000_000;

it.each([
  ['Z9Pro', 0],
  ['Z9Pro', 60],
  ['Z8M2', 60],
])('doesn’t confuse a %s with another one that connects %d ms later', async (model, interval) => {
  const entries = [];
  for (let count = 0; count < 3; count++) {
    entries.push(plugIn({ model }));
    await sleep(interval);
  }
  for (const { id, path } of entries)
    await expect
      .poll(() => {
        askController(id, 'POST input', { tap: ['CRO'] });
        return pageMocks.input.mock.lastCall?.[0];
      })
      .toBe(path);
});

it('loads a controller beside a silent one, and logs that one only once', async () => {
  const error = vi.spyOn(log, 'error').mockReturnValue();
  const silent = plugIn({ model: 'Z8MPro' });
  askController(silent.id, 'POST faults', { dropReplies: ALWAYS });
  await sleep(1000);
  const begin = performance.now();
  const { path } = await connect('Z9Pro');
  expect(performance.now() - begin).toBeLessThan(4000);
  for (let leftMotor = 0; leftMotor < 4; leftMotor++)
    deviceEventEmitter.emitAny('reqSetProfileByProperty', path, {
      properties: { BasicInfo: { motor: { leftMotor } } },
    });
  await sleep(3000);
  // The silent controller has two handles.
  const unanswered = expect.stringMatching(/GetHardwareID/);
  expect(error.mock.calls.map(String)).toEqual([unanswered, unanswered]);
  error.mockRestore();
  askController(silent.id, 'POST faults');
  await expect.poll(() => storedDevice(silent.path)).toBeDefined();
});

it('rarely lets edits wait for a silent controller', async () => {
  const [silent, edited] = [await connect('P6S'), await connect('Z9XS')];
  askController(silent.id, 'POST faults', { dropReplies: ALWAYS });
  const edit = (path: string, leftMotor: number): void =>
    deviceEventEmitter.emitAny('reqSetProfileByProperty', path, {
      properties: { BasicInfo: { motor: { leftMotor } } },
    });
  edit(silent.path, 1);
  await sleep(1000);
  const countCalls = () => (askController(silent.id, 'GET log') as { calls: unknown[] }).calls.length;
  const before = countCalls();
  for (let count = 0; count < 10; count++) {
    edit(edited.path, count % 4);
    await sleep(300);
  }
  expect(countCalls() - before).toBeLessThan(4);
});

it('serves a P6S beside a Z9XS that can’t be read, and tells the player why a second P6S is missing', async () => {
  const silent = plugIn({ model: 'Z9XS' });
  askController(silent.id, 'POST faults', { commands: { GetKeyMappingHSV: { refuse: ALWAYS } } });
  const first = await connect('P6S');
  const second = plugIn({ model: 'P6S' });
  const prompts = () => pageMocks.prompts.mock.calls.filter(([text]) => text === 'OnlyOneOfThisModel');
  await expect.poll(prompts).toHaveLength(1);
  unplug(first.id);
  await expect.poll(() => storedDevice(second.path)).toBeDefined();
  expect(prompts()).toHaveLength(1);
});

it.each([
  ['Z9Pro', false],
  ['P6S', false],
  ['P6S', true],
])(
  'keeps a %s that reconnects before the library reports its disconnection (plain: %s)',
  async (model, isPlain) => {
    const { id, path } = await connect(model, { isPlain });
    askController(id, 'POST faults', { leavingDelayMs: 600 });
    unplug(id);
    plugIn({ model });
    await sleep(1000);
    await expect.poll(() => storedDevice(path)).toBeDefined();
    const properties = { BasicInfo: { motor: { leftMotor: 1 } } };
    await expect
      .poll(() => {
        deviceEventEmitter.emitAny('reqSetProfileByProperty', path, { properties });
        return Object.entries(recordsOf(id)).find(([name]) => /VibrateLevel/.test(name))?.[1];
      })
      .toMatch(/^19/);
  },
);
