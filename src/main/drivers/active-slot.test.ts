import { afterEach, expect, it, vi } from 'vitest';
import type { ProfileSlot } from '#common/records/profile.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { ActiveSlot } from './active-slot.ts';
import { Commands } from './commands.ts';
import type { ProfileEditor } from './profile-editor.ts';

const onMessage = vi.fn();
deviceEventEmitter.on('promptMsg', onMessage);
afterEach(() => vi.restoreAllMocks());

/** The controller switches only while it `obeys`. With `hasToBeAsked`, it doesn't announce its active slot. */
function simulate({ hasToBeAsked = false } = {}) {
  vi.useFakeTimers();
  onMessage.mockClear();
  const world = { shown: 2 as ProfileSlot, active: 2 as ProfileSlot, obeys: true, tries: 0 };
  vi.spyOn(appStore, 'dispatch').mockImplementation((...[, change]: unknown[]) => {
    world.shown = (change as { profileIndex: ProfileSlot }).profileIndex;
  });
  const editor = {
    deviceRecord: {},
    get slot() {
      return world.shown;
    },
  } as ProfileEditor;
  const activeSlot: ActiveSlot = new ActiveSlot('A', editor, new Commands(), {
    openSlot: async (slot, beginTry) => {
      if (!beginTry()) return false;
      world.tries++;
      if (world.obeys) world.active = slot;
      return world.obeys;
    },
    ...(hasToBeAsked && { askForActiveSlot: async () => activeSlot.receiveAnswer(world.active, true) }),
  });
  const choose = async (profileIndex: ProfileSlot): Promise<unknown> => {
    void activeSlot.requestHandlers.reqSwitchProfile!({ deviceId: 'A', profileIndex });
    return vi.advanceTimersByTimeAsync(10_000);
  };
  return { world, choose };
}

it('never gives up leaving the Shift layer', async () => {
  const { world, choose } = simulate();
  await choose('Shift');
  world.obeys = false;
  await choose(2);
  expect(world).toMatchObject({ shown: 2, active: 'Shift' });
  world.obeys = true;
  await vi.advanceTimersByTimeAsync(2000);
  expect(world).toMatchObject({ shown: 2, active: 2 });
  expect(onMessage).not.toHaveBeenCalled();
});

it('shows the active slot of a controller that refuses to switch, also if that slot is a new one', async () => {
  const { world, choose } = simulate({ hasToBeAsked: true });
  Object.assign(world, { obeys: false, active: 4 });
  await choose(3);
  expect(world).toMatchObject({ shown: 4, active: 4, tries: 1 });
  expect(onMessage.mock.calls).toEqual([['ReportRateSwitchFailed']]);
});
