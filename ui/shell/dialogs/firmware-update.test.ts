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
  deviceName: 'V6',
  mode: 'Wired',
  features: { ManualFirmwarePackageUpdate: 'enabled' },
  dfuPackageInfo: { hasUpdate: true },
} as unknown as DeviceRecord;
const { AppModel } = defaultState();
bridge.ask.mockResolvedValue({ AppModel: { ...AppModel, Devices: [device], CurrentDeviceId: 'A' } });
await connectStore();

const tell = (name: string, payload?: object): void =>
  bridge.on.mock.calls.filter(([notice]) => notice === name).forEach(([, listener]) => listener(payload));
const change = (mutation: string, payload: unknown): void =>
  tell('StoreMutationNotice', { mutation, payload });
const isManual = (flag: boolean): void => change('SET_IS_MANUAL_UPDATING', flag);
const become = (stage: string, deviceId = 'A'): void =>
  change('SET_DEVICE_UPDATE', { deviceId, deviceName: `Model ${deviceId}`, stage });
// As the main side does.
bridge.send.mockImplementation((_, { action, payload } = {}) => {
  if (action === 'removeDeviceUpdate') change('REMOVE_DEVICE_UPDATE', payload);
});

const showDialog = ref(false);
const { updateType, progress, update } = effectScope().run(() => firmwareUpdate(showDialog))!;
const overlay = document.createElement('div');
createApp(UpdateDialog).mount(overlay);

const actions = {
  open: () => (showDialog.value = true),
  close: () => (showDialog.value = false),
  /** The other one comes to the front, in its own pages. */
  'turn to B': () => change('SET_CURRENT_DEVICEID_APPMODEL', 'B'),
  ...Object.fromEntries(
    ['awaited', 'running', 'done', 'failed'].flatMap((stage) => [
      [stage, () => become(stage)],
      [`B ${stage}`, () => become(stage, 'B')],
    ]),
  ),
  cancelled: () => {
    change('REMOVE_DEVICE_UPDATE', 'A');
    tell('SelectFileToUpdateCancelled', { deviceId: 'A' });
  },
  started: () => tell('UpgradeStartedNotice', {}),
  'started slow': () => tell('UpgradeStartedNotice', { EstimatedDuration: 30 }),
  'started exact': () => tell('UpgradeStartedNotice', { smoothProgress: false }),
  'at 40': () => tell('UpgradeProgressNotice', { ret: 1, progress: 40 }),
  ended: () => tell('UpgradeFinishedNotice', { ret: 0 }),
  ...Object.fromEntries([0.8, 6, 30].map((time) => [`${time} s`, () => vi.advanceTimersByTime(time * 1000)])),
};

const heard: unknown[] = [];
EventBus.on('ShowMsg', (text) => void heard.push(text));

vi.useFakeTimers();
beforeEach(() => {
  actions.ended();
  vi.runAllTimers();
  showDialog.value = false;
  for (const deviceId of ['A', 'B']) change('REMOVE_DEVICE_UPDATE', deviceId);
  change('UPDATE_DEVICE_APPMODEL', { ...device, deviceId: 'B', dfuPackageInfo: {} });
  change('SET_CURRENT_DEVICEID_APPMODEL', 'A');
  heard.length = 0;
});

it.each([
  [
    'open, awaited, running, started, 0.8 s, at 40, ended, done',
    'offered running running 1 11 11 running done',
  ],
  [
    'open, running, started slow, 6 s, 30 s, failed, close, open',
    'offered running 1 21 99 failed offered offered',
  ],
  ['open, running, started exact, at 40', 'offered running running 40'],
  ['open, awaited, close, open, running, started, 0.8 s', 'offered running running running running 1 11'],
  ['open, awaited, cancelled, open', 'offered running offered offered'],
  // Another one's.
  ['open, started, at 40, B running, ended, B done', 'offered offered offered offered offered offered'],
  ['open, awaited, B running, started, 6 s, ended', 'offered running running running running running'],
  ['open, running, started, close, turn to B, open, done', 'offered running 1 1 1 upToDate upToDate'],
  ['open, running, started, turn to B, done', 'offered running 1 1 done'],
])('%s', async (steps, expected) => {
  const seen = [];
  for (const step of steps.split(', ')) {
    (actions as Record<string, () => void>)[step]!();
    await nextTick();
    seen.push(updateType.value === 'running' && progress.value ? progress.value : updateType.value);
  }
  expect(seen.join(' ')).toBe(expected);
});

it('asks for an update, or for a file, only of its own device', async () => {
  const asked = (): unknown[] =>
    bridge.send.mock.calls.flatMap(([name, request]) => (name === 'DeviceRequest' ? [request] : []));
  Bus.emit('requestSelectFileToUpdate');
  expect(asked()).toEqual([]);
  actions.open();
  update();
  Bus.emit('requestSelectFileToUpdate');
  become('awaited');
  await nextTick();
  Bus.emit('requestSelectFileToUpdate');
  expect(asked()).toMatchObject([
    { requestType: 'reqQuickUpdate', deviceId: 'A' },
    { requestType: 'reqSelectFileToUpdate', deviceId: 'A' },
  ]);
});

it('tells whose update has ended while its dialog was closed', async () => {
  for (const step of ['done', 'failed', 'open', 'B done', 'done', 'close'] as const) {
    (actions as Record<string, () => void>)[step]!();
    await nextTick();
  }
  expect(heard).toEqual([
    `Model A: ${t('UpdateSuccess')}`,
    `Model A: ${t('UpdateFailedAndClickLinkToViewGuide')}`,
    `Model B: ${t('UpdateSuccess')}`,
  ]);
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
  actions.ended();
  expect(await shown()).toBe(`First${t('UpdateSuccess')}`);
  vi.advanceTimersByTime(3000);
  tell('UpgradeStartedNotice', { ProductName: 'Second' });
  vi.advanceTimersByTime(3000);
  expect(await shown()).toBe(`Second${t('UpdatingText')}`);
  tell('UpgradeFinishedNotice', { ret: -1, success: false });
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
