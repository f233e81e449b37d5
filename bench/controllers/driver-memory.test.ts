import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { beforeAll, expect, it } from 'vitest';
import { startUsbMonitoring } from '#main/devices/hot-plug.ts';
import { commanderProxy } from '#main/devices/live-drivers.ts';
import { registerRawHidDrivers } from '#main/hid/drivers.ts';
import { hidTransport } from '#main/hid/protocol/hid-transport.ts';
import { connect, storedDevice, useDrivers } from '../sdk/drivers.fixture.ts';
import { unplug } from './index.ts';

useDrivers();
beforeAll(() => {
  hidTransport.start();
  registerRawHidDrivers();
  void startUsbMonitoring();
});

/** Otherwise a controller that often falls asleep would fill the memory. */
it.each(['V6', 'Z9XS', 'P6S'])('frees the driver of a %s that has disconnected', async (model) => {
  const { id, path } = await connect(model);
  const driver = new WeakRef(commanderProxy.get(path)!);
  unplug(id);
  await expect.poll(() => storedDevice(path)).toBeUndefined();
  setFlagsFromString('--expose-gc');
  const collectGarbage = runInNewContext('gc') as (options: object) => Promise<void>;
  const isKept = async () => {
    await collectGarbage({ execution: 'async' });
    return driver.deref() !== undefined;
  };
  await expect.poll(isKept).toBe(false);
});
