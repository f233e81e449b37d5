// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { createApp, effectScope, nextTick, ref } from 'vue';
import type { DeviceRecord } from '#common/records/device.ts';
import { defaultState } from '#common/store/state.ts';
import { Bus, EventBus } from '#ui/core/messages/buses.ts';
import { connectStore } from '#ui/core/store/store.ts';
import { t } from '#ui/locales/i18n.ts';
import { firmwareUpdate } from './firmware-update.ts';
import DialogUpdate from './DialogUpdate.vue';
import UpdateDialog from './UpdateDialog.vue';

const { bridge } = vi.hoisted(() => ({ bridge: { send: vi.fn(), ask: vi.fn(), on: vi.fn() } }));
vi.mock('#ui/core/platform.ts', () => ({ bridge }));

const device = {
  deviceId: 'A',
  mode: 'Wired',
  features: { ManualFirmwarePackageUpdate: 'enabled' },
  dfuPackageInfo: { hasUpdate: true },
} as unknown as DeviceRecord;
const { AppModel } = defaultState();
bridge.ask.mockResolvedValue({ AppModel: { ...AppModel, Devices: [device], CurrentDeviceId: 'A' } });
await connectStore();

const tell = (name: string, payload?: object): void =>
  bridge.on.mock.calls.filter(([notice]) => notice === name).forEach(([, listener]) => listener(payload));
const isManual = (flag: boolean): void =>
  tell('StoreMutationNotice', { mutation: 'SET_IS_MANUAL_UPDATING', payload: flag });

const showDialog = ref(false);
const { updateType, progress, update } = effectScope().run(() => firmwareUpdate(showDialog))!;
const overlay = document.createElement('div');
createApp(UpdateDialog).mount(overlay);

const actions = {
  open: () => (showDialog.value = true),
  close: () => (showDialog.value = false),
  update,
  'pick a file': () => void Bus.emit('requestSelectFileToUpdate'),
  cancelled: () => tell('SelectFileToUpdateCancelled', { deviceId: 'A' }),
  'cancelled elsewhere': () => tell('SelectFileToUpdateCancelled', { deviceId: 'B' }),
  'sent off': () => tell('DriverProgressNotice', { ret: 0, progress: 1 }),
  started: () => tell('UpgradeStartedNotice', {}),
  'started slow': () => tell('UpgradeStartedNotice', { EstimatedDuration: 30 }),
  'started exact': () => tell('UpgradeStartedNotice', { smoothProgress: false }),
  'at 40': () => tell('UpgradeProgressNotice', { ret: 1, progress: 40 }),
  done: () => tell('UpgradeFinishedNotice', { ret: 0 }),
  failed: () => tell('UpgradeFinishedNotice', { ret: -1, success: false }),
  'no word': () => tell('UpgradeFinishedNotice'),
  ...Object.fromEntries(
    [0.8, 6, 10, 30].map((time) => [`${time} s`, () => vi.advanceTimersByTime(time * 1000)]),
  ),
};

beforeEach(() => {
  vi.useFakeTimers();
  actions.done();
  showDialog.value = false;
});

it.each([
  ['open, update, started, 0.8 s, at 40, done', 'offered running 1 11 11 done'],
  [
    'open, update, started slow, 6 s, 30 s, failed, close, open',
    'offered running 1 21 99 failed offered offered',
  ],
  ['open, update, started exact, at 40, no word', 'offered running running 40 failed'],
  ['open, update, 10 s', 'offered running failed'],
  // The first try's patience has nothing to do with the second.
  ['open, update, 6 s, failed, update, 6 s, 6 s', 'offered running running failed running running failed'],
  ['open, update, close, open, started, 0.8 s', 'offered running running running 1 11'],
  ['open, pick a file, 30 s, cancelled elsewhere, cancelled', 'offered running running running offered'],
  ['open, pick a file, 30 s, sent off, 10 s', 'offered running running running failed'],
  ['pick a file', 'offered'],
])('%s', async (steps, expected) => {
  const seen = [];
  for (const step of steps.split(', ')) {
    (actions as Record<string, () => void>)[step]!();
    await nextTick();
    seen.push(updateType.value === 'running' && progress.value ? progress.value : updateType.value);
  }
  expect(seen.join(' ')).toBe(expected);
});

it('tells the end of an update whose dialog was closed meanwhile', () => {
  const heard = vi.fn();
  const stop = EventBus.on('ShowMsg', heard);
  for (const end of ['done', 'failed'] as const) {
    update();
    actions[end]();
  }
  expect(heard.mock.calls).toEqual([[t('UpdateSuccess')], [t('UpdateFailedAndClickLinkToViewGuide')]]);
  stop();
});

it('shows updates that begin by themselves, and never the end of one over the next', async () => {
  const shown = async (): Promise<string> => {
    await nextTick();
    return overlay.textContent!.trim();
  };
  isManual(true);
  actions.started();
  expect(await shown()).toBe('');
  isManual(false);
  tell('UpgradeStartedNotice', { ProductName: 'First' });
  expect(await shown()).toBe(`First${t('UpdatingText')}`);
  actions.done();
  expect(await shown()).toBe(`First${t('UpdateSuccess')}`);
  vi.advanceTimersByTime(3000);
  tell('UpgradeStartedNotice', { ProductName: 'Second' });
  vi.advanceTimersByTime(3000);
  expect(await shown()).toBe(`Second${t('UpdatingText')}`);
  actions.failed();
  vi.advanceTimersByTime(3499);
  expect(await shown()).toBe(`Second${t('UpdateFailed')}`);
  vi.advanceTimersByTime(1);
  expect(await shown()).toBe('');
});

it.each([
  ['Wired', false, 'DetectControllerFirmware', 'V4040'],
  ['Wireless', true, 'DetectDongleFirmware', 'V32'],
  ['Wireless', false, 'DetectControllerFirmware', 'V4040'],
] as const)(
  'names what takes the firmware (%s, for the receiver: %s)',
  async (mode, isForReceiver, text, version) => {
    const payload = {
      deviceId: 'A',
      mode,
      fwVersion: '4040',
      dongleVersion: '32',
      dfuPackageInfo: { isForReceiver },
    };
    tell('StoreMutationNotice', { mutation: 'UPDATE_DEVICE_PROPERTIES', payload });
    const dialog = document.createElement('div');
    createApp(DialogUpdate, { showDialog: true }).mount(dialog);
    await nextTick();
    expect(dialog.textContent).toContain(t(text));
    expect(dialog.textContent).toContain(`${t('CurrentFirmware')}${version}`);
  },
);
