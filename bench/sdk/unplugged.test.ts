import { expect, it } from 'vitest';
import { deviceEventEmitter } from '#main/events/event-channels.ts';
import { plugIn, unplug } from '../controllers/index.ts';
import { controllerOf } from '../controllers/ports.ts';
import { ask, connect, device, memory, useDrivers } from './drivers.fixture.ts';

useDrivers();

it.each([
  ['Z8MPro', 1],
  ['Z9XS', 0],
])(
  'a %s that was unplugged while recording a macro has ended that after reconnecting',
  async (model, start) => {
    const { id, path } = await connect(model);
    const isRecording = () => device(path)?.state.macroRecordState;
    deviceEventEmitter.emitAny('reqSetMacroRecordStatus', path, { key: 'FL1', recordState: start });
    await expect.poll(isRecording).toBe(true);
    unplug(id);
    await expect.poll(() => device(path)).toBeUndefined();
    ask(id, 'POST input', { press: ['CRO'] });
    ask(id, 'POST input', { release: ['CRO'] });
    const before = memory(id);
    await connect(model);
    await expect.poll(() => memory(id)).not.toEqual(before);
    expect(isRecording()).toBeFalsy();
  },
);

it.each([
  ['Z8MPro', 'recording', 'reqSetMacroRecordStatus', { key: 'FL1', recordState: 1 }],
  ['Z8M2', 'recording', 'reqSetMacroRecordStatus', { key: 'FR1', recordState: 0 }],
  ['P6S', 'calibration', 'reqToCalibrate', { calType: 0, calPart: 'sticks' }],
] as const)('a reconnected %s ends its %s before it is read', async (model, name, event, begin) => {
  const { id, path } = await connect(model);
  deviceEventEmitter.emitAny(event, path, begin);
  const goingOn = () => controllerOf(id)!.goingOn;
  await expect.poll(goingOn).toEqual([name]);
  unplug(id);
  await expect.poll(() => device(path)).toBeUndefined();
  ask(id, 'POST faults', { commands: { GetVibrateLevel: { refuse: 1_000_000 } } });
  plugIn({ model });
  await expect.poll(goingOn).toEqual([]);
  expect(device(path)).toBeUndefined();
});
