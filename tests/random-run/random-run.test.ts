import { afterEach, beforeAll, it, vi } from 'vitest';
// Before all that needs its bridge.
import '../../src/preload/index.ts';
import { followDevices } from '#main/devices/present-devices.ts';
import { focusHeartbeat } from '#main/devices/focus-heartbeat.ts';
import { startUsbMonitoring } from '#main/devices/hot-plug.ts';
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
import { z8MPro, z9Pro } from '#main/sdk/build1/models.ts';
import { z8m2 } from '#main/sdk/build2/z8m2.ts';
import { z9xs } from '#main/sdk/build2/z9xs.ts';
import { nativeServices, registerNativeDrivers } from '#main/sdk/drivers.ts';
import { p6s } from '#main/sdk/p6s/model.ts';
import { log } from '#main/support/log.ts';
import { dispatchGamepadState, followLeaving } from '#ui/core/input/dispatcher.ts';
import { bridge } from '#ui/core/platform.ts';
import { connectStore } from '#ui/core/store/store.ts';
import { pass } from '../../bench/controllers/bench.fixture.ts';
import { forgetControllers } from '../../bench/controllers/index.ts';
import { imageKeeping } from './image-keeping.ts';
import { page } from './nearby-page.ts';
import { Random } from './random.ts';
import { recordKeeping } from './record-keeping.ts';
import { WildPlay } from './wild-play.ts';

vi.mock('electron', async (original) => ({
  ...(await original<object>()),
  ...(await import('./nearby-page.ts')),
}));

const models = {
  V6: imageKeeping(familyV6),
  Z9CE: imageKeeping(familyZ9CE),
  H5ProCE: imageKeeping(familyH5ProCE),
  W4_8K: imageKeeping(familyW4_8K),
  Z9Pro: recordKeeping('Z9Pro', z9Pro),
  Z8MPro: recordKeeping('Z8MPro', z8MPro),
  Z8M2: recordKeeping('Z8M2', z8m2),
  Z9XS: recordKeeping('Z9XS', z9xs),
  P6S: recordKeeping('P6S', p6s),
};
/** A longer run says so in its environment. */
const { SEED = '1', CHANGES = '250' } = process.env;

beforeAll(async () => {
  // With the clock standing still, they would never be loaded.
  await Promise.all([import('node-hid'), import('koffi')]);
  for (const transport of Object.values(log.transports))
    if (transport) transport.level = process.env.LOGS ? 'info' : false;
  vi.useFakeTimers();
  // Nobody types there.
  vi.stubGlobal('document', { activeElement: null });
  hidTransport.start();
  focusHeartbeat.start();
  registerRawHidDrivers();
  registerNativeDrivers();
  startWindowBridge();
  followDevices();
  startReplication();
  listenToPage();
  registerDriverRequests();
  setWindowPage(page as never);
  void startUsbMonitoring();
  for (const { start } of nativeServices) void start();
  const connected = connectStore();
  await pass(10);
  await connected;
  bridge.on('GamepadStateNotice', (change) => dispatchGamepadState(change, () => false));
  followLeaving(() => false);
  void bridge.ask('PageSeenRequest', true);
});
afterEach(async () => {
  forgetControllers();
  await pass(10_000);
});

type Model = keyof typeof models;
const runs: Model[][] = [
  ...(Object.keys(models) as Model[]).map((model) => [model]),
  ['V6', 'V6'],
  ['Z9Pro', 'Z9Pro'],
  ['W4_8K', 'P6S'],
  ['Z8M2', 'Z9XS'],
];
/** With controllers that answer and tell no more than they must. */
const plainRuns: Model[][] = [
  ['V6'],
  ['Z9CE'],
  ['H5ProCE'],
  ['W4_8K'],
  ['Z8MPro'],
  ['Z8M2'],
  ['Z9XS'],
  ['P6S'],
];

it.each([
  ...runs.map((used) => [used.join(' and a '), used, false] as const),
  ...plainRuns.map((used) => [`plain ${used.join(' and a ')}`, used, true] as const),
])(
  `loses no change of a %s, set from both sides on a bad line (seed ${SEED})`,
  async (_, used, isPlain) => {
    const random = new Random(Number(SEED));
    const players = used.map((model) => new WildPlay(random, model, models[model], isPlain));
    await WildPlay.play(random, players, Number(CHANGES));
  },
  3_600_000,
);
