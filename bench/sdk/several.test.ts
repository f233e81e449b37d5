import { expect, it, vi } from 'vitest';
import { sleep } from '#common/times.ts';
import { deviceEventEmitter } from '#main/events/event-channels.ts';
import { log } from '#main/support/log.ts';
import { plugIn, unplug } from '../controllers/index.ts';
import { ask, connect, device, heard, memory, useDrivers } from './drivers.fixture.ts';

useDrivers();

const SILENT = 1_000_000;

it.each([
  ['Z9Pro', 0],
  ['Z9Pro', 60],
  ['Z8M2', 60],
])('takes no %s for another one that comes %d ms later', async (model, apart) => {
  const entries = [];
  for (let count = 0; count < 3; count++) {
    entries.push(plugIn({ model }));
    await sleep(apart);
  }
  for (const { id, path } of entries)
    await expect
      .poll(() => {
        ask(id, 'POST input', { tap: ['CRO'] });
        return heard.input.mock.lastCall?.[0];
      })
      .toBe(path);
});

it('lists one beside another that does not answer, and says that once', async () => {
  const error = vi.spyOn(log, 'error').mockReturnValue();
  const silent = plugIn({ model: 'Z8MPro' });
  ask(silent.id, 'POST faults', { dropReplies: SILENT });
  await sleep(1000);
  const begin = performance.now();
  const { path } = await connect('Z9Pro');
  expect(performance.now() - begin).toBeLessThan(4000);
  for (let leftMotor = 0; leftMotor < 4; leftMotor++)
    deviceEventEmitter.emitAny('reqSetProfileByProperty', path, {
      properties: { BasicInfo: { motor: { leftMotor } } },
    });
  await sleep(3000);
  // It has two handles.
  const unanswered = expect.stringMatching(/GetHardwareID/);
  expect(error.mock.calls.map(String)).toEqual([unanswered, unanswered]);
  error.mockRestore();
  ask(silent.id, 'POST faults');
  await expect.poll(() => device(silent.path)).toBeDefined();
});

it('keeps edits waiting for a silent controller only now and then', async () => {
  const [silent, edited] = [await connect('P6S'), await connect('Z9XS')];
  ask(silent.id, 'POST faults', { dropReplies: SILENT });
  const edit = (path: string, leftMotor: number): void =>
    deviceEventEmitter.emitAny('reqSetProfileByProperty', path, {
      properties: { BasicInfo: { motor: { leftMotor } } },
    });
  edit(silent.path, 1);
  await sleep(1000);
  const asked = () => (ask(silent.id, 'GET log') as { calls: unknown[] }).calls.length;
  const before = asked();
  for (let count = 0; count < 10; count++) {
    edit(edited.path, count % 4);
    await sleep(300);
  }
  expect(asked() - before).toBeLessThan(4);
});

it('serves a P6S beside a Z9XS that can not be read, and tells why a second P6S is not there', async () => {
  const silent = plugIn({ model: 'Z9XS' });
  ask(silent.id, 'POST faults', { commands: { GetKeyMappingHSV: { refuse: SILENT } } });
  const first = await connect('P6S');
  const second = plugIn({ model: 'P6S' });
  const told = () => heard.prompt.mock.calls.filter(([text]) => text === 'OnlyOneOfThisModel');
  await expect.poll(told).toHaveLength(1);
  unplug(first.id);
  await expect.poll(() => device(second.path)).toBeDefined();
  expect(told()).toHaveLength(1);
});

it.each([
  ['Z9Pro', false],
  ['P6S', false],
  ['P6S', true],
])('keeps a %s that is back before its leaving is told (plain: %s)', async (model, isPlain) => {
  const { id, path } = await connect(model, 'Wired', isPlain);
  ask(id, 'POST faults', { leavingDelayMs: 600 });
  unplug(id);
  plugIn({ model });
  await sleep(1000);
  await expect.poll(() => device(path)).toBeDefined();
  const properties = { BasicInfo: { motor: { leftMotor: 1 } } };
  await expect
    .poll(() => {
      deviceEventEmitter.emitAny('reqSetProfileByProperty', path, { properties });
      return Object.entries(memory(id)).find(([name]) => /VibrateLevel/.test(name))?.[1];
    })
    .toMatch(/^19/);
});
