import { beforeEach, expect, it, vi } from 'vitest';
import { awaitLibrary } from '../devices/firmware/hanging-libraries.ts';
import { runUpdateScript } from '../devices/firmware/update-worker.ts';
import { mainEventBus } from '../events/event-channels.ts';
import { log } from '../support/log.ts';
import { deviceCommander } from './device-commander.ts';
import { updateOverHid } from './firmware-update.ts';

vi.mock('../devices/firmware/update-worker.ts', () => ({ runUpdateScript: vi.fn() }));
vi.mock('../devices/firmware/package-file.ts', () => ({
  checkPackage: vi.fn(),
  verifiedPackagePath: vi.fn(async ({ Path }) => Path.replace(/^packages/, '/Keys')),
}));
vi.mock('../../common/times.ts', () => ({ sleep: async () => undefined }));
vi.mock('./device-commander.ts', () => ({
  deviceCommander: { upgradDevice: vi.fn(), releaseDevice: vi.fn() },
}));
log.transports.console.level = false;

const finished = vi.fn();
mainEventBus.on('UDiskUpgradeFinished', ({ ret }) => finished(ret));
beforeEach(() => void vi.clearAllMocks());

const update = (): Promise<void> => updateOverHid('pad', { deviceId: 'pad', fwPath: 'packages/New_Key.ufw' });

it.each([
  [
    'the package for other keys, then the same package, after refusals',
    [-3, -4, 1],
    ['New_Key', 'New_No_Key', 'New_No_Key'],
    0,
  ],
  ['each kind of refusal only once', [-3, -3], ['New_Key', 'New_No_Key'], -3],
  ['no package after other errors', [-7], ['New_Key'], -7],
])('retries %s', async (_, results, files, lastResult) => {
  for (const ret of results)
    vi.mocked(runUpdateScript).mockImplementationOnce(async (_job, tell) =>
      tell({ ret, progress: ret > 0 ? 100 : 0 }),
    );
  await update();
  const tried = vi.mocked(runUpdateScript).mock.calls.map(([{ data }]) => data);
  expect(tried).toEqual(files.map((name) => ({ deviceId: 'pad', ufwPath: `/Keys/${name}.ufw` })));
  expect(finished.mock.calls).toEqual([[lastResult]]);
  expect(deviceCommander.releaseDevice).toHaveBeenCalledOnce();
});

it('fails when the controller can’t be reached', async () => {
  vi.mocked(deviceCommander.upgradDevice).mockRejectedValueOnce(new Error('not open'));
  await update();
  expect(runUpdateScript).not.toHaveBeenCalled();
  expect(finished.mock.calls).toEqual([[-99]]);
});

it('does not put a controller into upgrade mode while the library that sends the firmware hangs', async () => {
  await awaitLibrary('JL_upgradeUtility_x86', new Promise(() => undefined), 0);
  await update();
  expect(deviceCommander.upgradDevice).not.toHaveBeenCalled();
  expect(finished.mock.calls).toEqual([[-99]]);
});
