import { afterEach, beforeAll, expect, vi } from 'vitest';
import type { PlainRecord } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import { followDevices } from '#main/devices/present-devices.ts';
import { deviceEventEmitter, mainEventBus } from '#main/events/event-channels.ts';
import { startWindowBridge } from '#main/page/page-notices.ts';
import { nativeServices, registerNativeDrivers } from '#main/sdk/drivers.ts';
import { appStore } from '#main/store/app-store.ts';
import { ask as askBench } from '../controllers/bench.fixture.ts';
import { forgetControllers, plugIn } from '../controllers/index.ts';

/** Mocks that are called with what is sent to the page: input, prompts, and events of devices. */
export const pageMocks = { input: vi.fn(), prompt: vi.fn(), news: vi.fn() };

/** Starts the program's drivers for the native library. They serve each controller that a test plugs in. */
export function useDrivers(): void {
  beforeAll(async () => {
    registerNativeDrivers();
    startWindowBridge();
    followDevices();
    mainEventBus.on('gamepadStateChanged', pageMocks.input);
    deviceEventEmitter.on('promptMsg', pageMocks.prompt);
    deviceEventEmitter.on('deviceEventForward', pageMocks.news);
    for (const { start } of nativeServices) await start();
  });
  afterEach(async () => {
    forgetControllers();
    await expect.poll(() => appStore.getters.getDevices).toEqual([]);
    vi.clearAllMocks();
  });
}

/** Sends a request about one controller to the bench. */
export const ask = (id: string, request: string, body?: PlainRecord): unknown =>
  askBench(request.replace(' ', ' /controllers/ID/'), body, '', id);
export const memory = (id: string): Record<string, string> => ask(id, 'GET memory') as Record<string, string>;
export const device = (path: string): DeviceRecord | undefined =>
  appStore.getters.getDevices.find(({ deviceId }) => deviceId === path);

export async function connect(model: string, mode = 'Wired', isPlain = false) {
  const entry = plugIn({ model, mode, isPlain });
  await expect.poll(() => device(entry.path)).toBeDefined();
  const slots = () => Object.values(device(entry.path)?.profileLoadingState ?? {});
  await expect.poll(slots).not.toContain(true);
  return entry;
}

export const changes = (before: Record<string, string>, after: Record<string, string>): string[] =>
  Object.keys(after).filter((name) => after[name] !== before[name]);
