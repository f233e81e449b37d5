import { expect, it } from 'vitest';
import { deviceEventEmitter } from '#main/events/event-channels.ts';
import { unplug } from '../controllers/index.ts';
import { ask, connect, device, memory, useDrivers } from './drivers.fixture.ts';

useDrivers();

it.each([
  ['Z8MPro', 1],
  ['Z9XS', 0],
])(
  'a %s that was pulled out while it recorded a macro has ended that when it is back',
  async (model, start) => {
    const { id, path } = await connect(model);
    const pressed = () => device(path)?.state.macroRecordState;
    deviceEventEmitter.emitAny('reqSetMacroRecordStatus', path, { key: 'FL1', recordState: start });
    await expect.poll(pressed).toBe(true);
    unplug(id);
    await expect.poll(() => device(path)).toBeUndefined();
    ask(id, 'POST input', { press: ['CRO'] });
    ask(id, 'POST input', { release: ['CRO'] });
    const before = memory(id);
    await connect(model);
    await expect.poll(() => memory(id)).not.toEqual(before);
    expect(pressed()).toBeFalsy();
  },
);
