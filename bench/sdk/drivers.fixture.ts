import { afterEach, beforeAll, expect, vi } from 'vitest';
import type { PlainObject } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { followDevices } from '#main/devices/present-devices.ts';
import { deviceEventEmitter, mainEventBus } from '#main/events/event-channels.ts';
import { forwardEventsToPage } from '#main/page/page-notices.ts';
import { nativeServices, registerNativeDrivers } from '#main/sdk/drivers.ts';
import { appStore } from '#main/store/app-store.ts';
import { ask } from '../controllers/bench.fixture.ts';
import { forgetControllers, plugIn } from '../controllers/index.ts';

/** Mocks that get what the program sends to its page. */
export const pageMocks = { input: vi.fn(), prompts: vi.fn(), deviceEvents: vi.fn() };

/** Starts the program's drivers for all tests of a file. They serve each controller that a test plugs in. */
export function useDrivers(): void {
  beforeAll(async () => {
    // Does what the program does when it starts, with mocks in place of the page.
    registerNativeDrivers();
    forwardEventsToPage();
    followDevices();
    mainEventBus.on('gamepadStateChanged', pageMocks.input);
    deviceEventEmitter.on('promptMsg', pageMocks.prompts);
    deviceEventEmitter.on('deviceEventForward', pageMocks.deviceEvents);
    for (const { start } of nativeServices) await start();
  });
  afterEach(async () => {
    forgetControllers();
    await expect.poll(() => appStore.getters.getDevices).toEqual([]);
    vi.clearAllMocks();
  });
}

/** Carries out a request for a controller: `POST input` stands for `POST /controllers/ID/input`. */
export const askController = (id: string, request: string, body?: PlainObject): unknown =>
  ask(request.replace(' ', ' /controllers/ID/'), body, { id });

/** The bytes of records as hexadecimal text, by the names of the records. */
type HexRecords = Record<string, string>;

/** Returns everything that a controller stores. */
export const recordsOf = (id: string): HexRecords => askController(id, 'GET memory') as HexRecords;

/** Returns the names of the records that have changed. */
export const changedRecords = (before: HexRecords, after: HexRecords): string[] =>
  Object.keys(after).filter((name) => after[name] !== before[name]);

/** What the store has about the controller with this path. Undefined if the program doesn't serve the controller. */
export const storedDevice = (path: string): DeviceRecord | undefined =>
  appStore.getters.getDevices.find(({ deviceId }) => deviceId === path);

/** Plugs in a controller, and waits until the program has read all of its slots. */
export async function connect(model: string, { mode = 'Wired', isPlain = false } = {}) {
  const entry = plugIn({ model, mode, isPlain });
  await expect.poll(() => storedDevice(entry.path)).toBeDefined();
  // The open slot is already read. The store tells which other slots are still loading, if there are any.
  const loadingStates = () => Object.values(storedDevice(entry.path)?.profileLoadingState ?? {});
  await expect.poll(loadingStates).not.toContain(true);
  return entry;
}
