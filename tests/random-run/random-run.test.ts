import { afterEach, beforeAll, expect, it, vi } from 'vitest';
// Before all that needs its bridge.
import '../../src/preload/index.ts';
import { focusHeartbeat } from '#main/devices/focus-heartbeat.ts';
import { startUsbMonitoring } from '#main/devices/hot-plug.ts';
import { deviceEventEmitter } from '#main/events/event-channels.ts';
import { registerRawHidDrivers } from '#main/hid/drivers.ts';
import { familyH5ProCE } from '#main/hid/families/h5-pro-ce.ts';
import { familyV6 } from '#main/hid/families/v6.ts';
import { familyW4_8K } from '#main/hid/families/w4-8k.ts';
import { familyZ9CE } from '#main/hid/families/z9ce.ts';
import { hidTransport } from '#main/hid/protocol/hid-transport.ts';
import { listenToPage, setWindowPage } from '#main/page/page-channel.ts';
import { startWindowBridge } from '#main/page/page-notices.ts';
import { startReplication } from '#main/page/replicate-state.ts';
import { registerDriverRequests } from '#main/requests/driver-requests.ts';
import { log } from '#main/support/log.ts';
import { connectStore } from '#ui/core/store/store.ts';
import { pass } from '../../bench/controllers/bench.fixture.ts';
import { forgetControllers } from '../../bench/controllers/index.ts';
import { page } from './nearby-page.ts';
import { Random } from './random.ts';
import { WildPlay } from './wild-play.ts';

vi.mock('electron', async (original) => ({
  ...(await original<object>()),
  ...(await import('./nearby-page.ts')),
}));

const families = { V6: familyV6, Z9CE: familyZ9CE, H5ProCE: familyH5ProCE, W4_8K: familyW4_8K };
/** A longer run says so in its environment. */
const { SEED = '1', CHANGES = '250' } = process.env;

const told = vi.fn();

beforeAll(async () => {
  // With the clock standing still, they would never be loaded.
  await Promise.all([import('node-hid'), import('usb')]);
  for (const transport of Object.values(log.transports))
    if (transport) transport.level = process.env.LOGS ? 'info' : false;
  vi.useFakeTimers();
  hidTransport.start();
  focusHeartbeat.start();
  registerRawHidDrivers();
  startWindowBridge();
  startReplication();
  listenToPage();
  registerDriverRequests();
  setWindowPage(page as never);
  deviceEventEmitter.on('promptMsg', told);
  void startUsbMonitoring();
  const connected = connectStore();
  await pass(10);
  await connected;
});
afterEach(async () => {
  forgetControllers();
  await pass(10_000);
});

it.each(Object.entries(families))(
  `loses no change of a %s that is set from both sides on a bad line (seed ${SEED})`,
  async (model, family) => {
    await new WildPlay(new Random(Number(SEED)), model, family).play(Number(CHANGES));
    expect(told.mock.calls).toEqual([]);
  },
  3_600_000,
);
