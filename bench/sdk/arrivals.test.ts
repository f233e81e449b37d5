import { basename } from 'node:path';
import { expect, it, vi } from 'vitest';
import { sleep } from '#common/times.ts';
import { registerDriver } from '#main/devices/live-drivers.ts';
import { deviceEventEmitter } from '#main/events/event-channels.ts';
import { nativeServices } from '#main/sdk/drivers.ts';
import { log } from '#main/support/log.ts';
import { ask } from '../controllers/bench.fixture.ts';
import { forgetControllers, plugIn, unplug } from '../controllers/index.ts';

const load = vi.hoisted(() => vi.fn());
vi.mock('koffi', async (importOriginal) => {
  const koffi = await importOriginal<typeof import('../koffi.ts')>();
  return { ...koffi, load: load.mockImplementation(koffi.load) };
});

it('loads a library for the first controller that needs it, and binds each controller to its driver', async () => {
  const created = vi.fn();
  const bindDevice = vi.fn();
  registerDriver('Z8MPro', (...ids) => {
    created(...ids);
    return { bindDevice, destroy: () => undefined };
  });
  const removed = vi.fn();
  deviceEventEmitter.on('deviceRemoved', removed);
  for (const { start } of nativeServices) await start();
  plugIn({ model: 'V6' });
  await sleep(50);
  // The folder must be registered before the system looks for the libraries that a library needs.
  const files = () => load.mock.calls.map(([file]) => basename(file));
  expect(files()).toEqual(['kernel32.dll', 'cfgmgr32.dll']);

  const { id, path } = plugIn({ model: 'Z8MPro', mode: 'Wireless', assetsFolder: 'Z8MPro/QWD' });
  await expect.poll(() => bindDevice.mock.calls.length).toBe(1);
  expect(files().slice(2)).toEqual(['tovaniuniapis_x86_v1.0.16.dll']);
  expect(created).toHaveBeenCalledWith(0x7a1e, 0x103e, path, 3, 3);
  const [{ library, handle }] = bindDevice.mock.lastCall!;
  expect(await library.GetVibrateLevel(handle)).toHaveLength(6);
  unplug(id);
  await expect.poll(() => removed.mock.calls).toEqual([[path]]);
  for (const { stop } of nativeServices) stop();
});

it('logs a library that can’t be loaded, and retries with the next controller', async () => {
  const bindDevice = vi.fn();
  registerDriver('P6S', () => ({ bindDevice, destroy: () => undefined }));
  forgetControllers();
  for (const { start } of nativeServices) await start();
  const error = vi.spyOn(log, 'error').mockReturnValue();
  load.mockImplementationOnce(() => {
    throw new Error('The specified module could not be found.');
  });
  unplug(plugIn({ model: 'P6S' }).id);
  const file = 'tovaniuniapis_z8m2_x86_v2606151.dll';
  await expect.poll(() => String(error.mock.lastCall?.[1])).toContain(file);

  plugIn({ model: 'P6S' });
  ask('POST /controllers/ID/faults', { busyReplies: 6 });
  await expect.poll(() => bindDevice.mock.calls.length).toBe(1);
  error.mockRestore();
  for (const { stop } of nativeServices) stop();
});
