import { expect, it } from 'vitest';
import { deviceEventEmitter } from '#main/events/event-channels.ts';
import { plugIn, unplug } from '../controllers/index.ts';
import { controllerById } from '../controllers/ports.ts';
import { askController, connect, storedDevice, recordsOf, useDrivers } from './drivers.fixture.ts';

useDrivers();

it.each([
  ['Z8MPro', 1],
  ['Z9XS', 0],
])(
  'a %s that was unplugged while recording a macro has ended that after reconnecting',
  async (model, start) => {
    const { id, path } = await connect(model);
    const isRecording = () => storedDevice(path)?.state.macroRecordState;
    deviceEventEmitter.emitAny('reqSetMacroRecordStatus', path, { key: 'FL1', recordState: start });
    await expect.poll(isRecording).toBe(true);
    unplug(id);
    await expect.poll(() => storedDevice(path)).toBeUndefined();
    askController(id, 'POST input', { press: ['CRO'] });
    askController(id, 'POST input', { release: ['CRO'] });
    const before = recordsOf(id);
    await connect(model);
    await expect.poll(() => recordsOf(id)).not.toEqual(before);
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
  const goingOn = () => controllerById(id)!.goingOn;
  await expect.poll(goingOn).toEqual([name]);
  unplug(id);
  await expect.poll(() => storedDevice(path)).toBeUndefined();
  askController(id, 'POST faults', { commands: { GetVibrateLevel: { refuse: 1_000_000 } } });
  plugIn({ model });
  await expect.poll(goingOn).toEqual([]);
  expect(storedDevice(path)).toBeUndefined();
});
