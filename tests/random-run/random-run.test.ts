import { afterEach, beforeAll, it, vi } from 'vitest';
// Imported first: it provides the bridge that the page's modules need.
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
import { forwardEventsToPage } from '#main/page/page-notices.ts';
import { startReplication } from '#main/page/replicate-state.ts';
import { registerDriverRequests } from '#main/requests/driver-requests.ts';
import { z8MPro, z9Pro } from '#main/sdk/build1/models.ts';
import { z8m2 } from '#main/sdk/build2/z8m2.ts';
import { z9xs } from '#main/sdk/build2/z9xs.ts';
import { nativeServices, registerNativeDrivers } from '#main/sdk/drivers.ts';
import { p6s } from '#main/sdk/p6s/model.ts';
import { log } from '#main/support/log.ts';
import { dispatchGamepadState, watchRemovedControllers } from '#ui/core/input/dispatcher.ts';
import { bridge } from '#ui/core/platform.ts';
import { connectStore } from '#ui/core/store/store.ts';
import { passTime } from '../../bench/controllers/bench.fixture.ts';
import { forgetControllers } from '../../bench/controllers/index.ts';
import { imageStorage } from './image-storage.ts';
import { page } from './in-process-page.ts';
import { Random } from './random.ts';
import { recordStorage } from './record-storage.ts';
import { RandomPlayer } from './random-player.ts';

vi.mock('electron', async (original) => ({
  ...(await original<object>()),
  ...(await import('./in-process-page.ts')),
}));

const models = {
  V6: imageStorage(familyV6),
  Z9CE: imageStorage(familyZ9CE),
  H5ProCE: imageStorage(familyH5ProCE),
  W4_8K: imageStorage(familyW4_8K),
  Z9Pro: recordStorage('Z9Pro', z9Pro),
  Z8MPro: recordStorage('Z8MPro', z8MPro),
  Z8M2: recordStorage('Z8M2', z8m2),
  Z9XS: recordStorage('Z9XS', z9xs),
  P6S: recordStorage('P6S', p6s),
};
/** `npm run endurance` sets both: the seed of all random choices, and how many changes each test makes. */
const { SEED = '1', CHANGES = '250' } = process.env;

beforeAll(async () => {
  // Loaded before the clock is replaced: after that, loading would never end.
  await Promise.all([import('node-hid'), import('koffi')]);
  for (const transport of Object.values(log.transports))
    if (transport) transport.level = process.env.LOGS ? 'info' : false;
  vi.useFakeTimers();
  // No text field has the focus.
  vi.stubGlobal('document', { activeElement: null });
  hidTransport.start();
  focusHeartbeat.start();
  registerRawHidDrivers();
  registerNativeDrivers();
  forwardEventsToPage();
  followDevices();
  startReplication();
  listenToPage();
  registerDriverRequests();
  setWindowPage(page as never);
  void startUsbMonitoring();
  for (const { start } of nativeServices) void start();
  const connected = connectStore();
  await passTime(10);
  await connected;
  bridge.on('GamepadStateNotice', (change) => dispatchGamepadState(change, () => false));
  watchRemovedControllers(() => false);
  void bridge.ask('PageSeenRequest', true);
});
afterEach(async () => {
  forgetControllers();
  await passTime(10_000);
});

type Model = keyof typeof models;
const runs: Model[][] = [
  ...(Object.keys(models) as Model[]).map((model) => [model]),
  ['V6', 'V6'],
  ['Z9Pro', 'Z9Pro'],
  ['W4_8K', 'P6S'],
  ['Z8M2', 'Z9XS'],
];
/** Runs with controllers that send only the replies and reports that they must. */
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
  ...runs.map((usedModels) => [usedModels.join(' and a '), usedModels, false] as const),
  ...plainRuns.map((usedModels) => [`plain ${usedModels.join(' and a ')}`, usedModels, true] as const),
])(
  `keeps every change that a player makes in the window or on a %s, although messages get lost (seed ${SEED})`,
  async (_, usedModels, isPlain) => {
    const random = new Random(Number(SEED));
    const players = usedModels.map((model) => new RandomPlayer(random, model, models[model], isPlain));
    await RandomPlayer.play(random, players, Number(CHANGES));
  },
  3_600_000,
);
