import { afterEach, expect, it, vi } from 'vitest';
import type { ProfileSlot } from '#common/records/profile.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { ActiveSlot } from './active-slot.ts';
import { Commands } from './commands.ts';
import type { ProfileEditor } from './profile-editor.ts';

const tell = vi.fn();
deviceEventEmitter.on('promptMsg', tell);
afterEach(() => vi.restoreAllMocks());

/** Pages and a controller that stands in its second slot. It goes elsewhere only while it `obeys`. */
function begin({ isAsked = false } = {}) {
  vi.useFakeTimers();
  tell.mockClear();
  const world = { shown: 2 as ProfileSlot, stands: 2 as ProfileSlot, obeys: true, tries: 0 };
  vi.spyOn(appStore, 'dispatch').mockImplementation((...[, change]: unknown[]) => {
    world.shown = (change as { profileIndex: ProfileSlot }).profileIndex;
  });
  const editor = {
    record: {},
    get slot() {
      return world.shown;
    },
  } as ProfileEditor;
  const active: ActiveSlot = new ActiveSlot('A', editor, new Commands(), {
    open: async (slot, isWished) => {
      if (!isWished()) return false;
      world.tries++;
      if (world.obeys) world.stands = slot;
      return world.obeys;
    },
    ...(isAsked && { ask: async () => active.answer(world.stands, true) }),
  });
  const choose = async (profileIndex: ProfileSlot): Promise<unknown> => {
    void active.requests.reqSwitchProfile!({ deviceId: 'A', profileIndex });
    return vi.advanceTimersByTimeAsync(10_000);
  };
  return { world, choose };
}

it('never gives up leaving the Shift layer', async () => {
  const { world, choose } = begin();
  await choose('Shift');
  world.obeys = false;
  await choose(2);
  expect(world).toMatchObject({ shown: 2, stands: 'Shift' });
  world.obeys = true;
  await vi.advanceTimersByTimeAsync(2000);
  expect(world).toMatchObject({ shown: 2, stands: 2 });
  expect(tell).not.toHaveBeenCalled();
});

it('shows where a controller stands that does not go elsewhere, also when it has left that meanwhile', async () => {
  const { world, choose } = begin({ isAsked: true });
  Object.assign(world, { obeys: false, stands: 4 });
  await choose(3);
  expect(world).toMatchObject({ shown: 4, stands: 4, tries: 1 });
  expect(tell.mock.calls).toEqual([['ReportRateSwitchFailed']]);
});
