// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import { createApp, effectScope, nextTick, ref } from 'vue';
import type { DeviceRecord } from '#common/records/device.ts';
import { defaultState } from '#common/store/state.ts';
import { Bus, EventBus } from '#ui/core/messages/buses.ts';
import { connectStore } from '#ui/core/store/store.ts';
import { t } from '#ui/locales/i18n.ts';
import { useFirmwareUpdate } from './firmware-update.ts';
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

const sendNotice = (name: string, payload?: object): void =>
  bridge.on.mock.calls.filter(([notice]) => notice === name).forEach(([, listener]) => listener(payload));
const mutate = (mutation: string, payload: unknown): void =>
  sendNotice('StoreMutationNotice', { mutation, payload });
const setManualUpdating = (flag: boolean): void => mutate('SET_IS_MANUAL_UPDATING', flag);
const setUpdateStage = (stage: string, deviceId = 'A'): void =>
  mutate('SET_DEVICE_UPDATE', { deviceId, deviceName: `Model ${deviceId}`, stage });
// When the page removes an update, the main side's store does so, too.
bridge.send.mockImplementation((_, { action, payload } = {}) => {
  if (action === 'removeDeviceUpdate') mutate('REMOVE_DEVICE_UPDATE', payload);
});

const showDialog = ref(false);
const { updateType, progress, startUpdate } = effectScope().run(() => useFirmwareUpdate(showDialog))!;
const overlay = document.createElement('div');
createApp(UpdateDialog).mount(overlay);

const actions = {
  open: () => (showDialog.value = true),
  close: () => (showDialog.value = false),
  /** The player opens the pages of the controller B. */
  'turn to B': () => mutate('SET_CURRENT_DEVICEID_APPMODEL', 'B'),
  ...Object.fromEntries(
    ['awaited', 'running', 'done', 'failed'].flatMap((stage) => [
      [stage, () => setUpdateStage(stage)],
      [`B ${stage}`, () => setUpdateStage(stage, 'B')],
    ]),
  ),
  cancelled: () => {
    mutate('REMOVE_DEVICE_UPDATE', 'A');
    sendNotice('SelectFileToUpdateCancelled', { deviceId: 'A' });
  },
  started: () => sendNotice('UpgradeStartedNotice', {}),
  'started slow': () => sendNotice('UpgradeStartedNotice', { EstimatedDuration: 30 }),
  'started exact': () => sendNotice('UpgradeStartedNotice', { smoothProgress: false }),
  'at 40': () => sendNotice('UpgradeProgressNotice', { ret: 1, progress: 40 }),
  ended: () => sendNotice('UpgradeFinishedNotice', { ret: 0 }),
  ...Object.fromEntries([0.8, 6, 30].map((time) => [`${time} s`, () => vi.advanceTimersByTime(time * 1000)])),
};

const messages: unknown[] = [];
EventBus.on('ShowMsg', (text) => void messages.push(text));

vi.useFakeTimers();
beforeEach(() => {
  actions.ended();
  vi.runAllTimers();
  showDialog.value = false;
  for (const deviceId of ['A', 'B']) mutate('REMOVE_DEVICE_UPDATE', deviceId);
  mutate('UPDATE_DEVICE_APPMODEL', { ...device, deviceId: 'B', dfuPackageInfo: {} });
  mutate('SET_CURRENT_DEVICEID_APPMODEL', 'A');
  messages.length = 0;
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
  // The notices belong to the update of another controller.
  ['open, started, at 40, B running, ended, B done', 'offered offered offered offered offered offered'],
  ['open, awaited, B running, started, 6 s, ended', 'offered running running running running running'],
  ['open, running, started, close, turn to B, open, done', 'offered running 1 1 1 upToDate upToDate'],
  ['open, running, started, turn to B, done', 'offered running 1 1 done'],
])('%s', async (steps, expected) => {
  const shownStates = [];
  for (const step of steps.split(', ')) {
    (actions as Record<string, () => void>)[step]!();
    await nextTick();
    shownStates.push(updateType.value === 'running' && progress.value ? progress.value : updateType.value);
  }
  expect(shownStates.join(' ')).toBe(expected);
});

it('requests an update, or a firmware file, only for its own device', async () => {
  const deviceRequests = (): unknown[] =>
    bridge.send.mock.calls.flatMap(([name, request]) => (name === 'DeviceRequest' ? [request] : []));
  Bus.emit('requestSelectFileToUpdate');
  expect(deviceRequests()).toEqual([]);
  actions.open();
  startUpdate();
  Bus.emit('requestSelectFileToUpdate');
  setUpdateStage('awaited');
  await nextTick();
  Bus.emit('requestSelectFileToUpdate');
  expect(deviceRequests()).toMatchObject([
    { requestType: 'reqQuickUpdate', deviceId: 'A' },
    { requestType: 'reqSelectFileToUpdate', deviceId: 'A' },
  ]);
});

it('shows a message with the controller’s name when an update ends while its dialog is closed', async () => {
  for (const step of ['done', 'failed', 'open', 'B done', 'done', 'close'] as const) {
    (actions as Record<string, () => void>)[step]!();
    await nextTick();
  }
  expect(messages).toEqual([
    `Model A: ${t('UpdateSuccess')}`,
    `Model A: ${t('UpdateFailedAndClickLinkToViewGuide')}`,
    `Model B: ${t('UpdateSuccess')}`,
  ]);
});

it('shows updates that start by themselves, and never the result of one during the next', async () => {
  const shownText = async (): Promise<string> => {
    await nextTick();
    return overlay.textContent!.trim();
  };
  setManualUpdating(true);
  actions.started();
  expect(await shownText()).toBe('');
  setManualUpdating(false);
  sendNotice('UpgradeStartedNotice', { ProductName: 'First' });
  expect(await shownText()).toBe(`First${t('UpdatingText')}`);
  actions.ended();
  expect(await shownText()).toBe(`First${t('UpdateSuccess')}`);
  vi.advanceTimersByTime(3000);
  sendNotice('UpgradeStartedNotice', { ProductName: 'Second' });
  vi.advanceTimersByTime(3000);
  expect(await shownText()).toBe(`Second${t('UpdatingText')}`);
  sendNotice('UpgradeFinishedNotice', { ret: -1, success: false });
  vi.advanceTimersByTime(3499);
  expect(await shownText()).toBe(`Second${t('UpdateFailed')}`);
  vi.advanceTimersByTime(1);
  expect(await shownText()).toBe('');
});

it.each([
  ['Wired', false, 'DetectControllerFirmware', 'V4040'],
  ['Wireless', true, 'DetectDongleFirmware', 'V32'],
  ['Wireless', false, 'DetectControllerFirmware', 'V4040'],
] as const)(
  'names the part that gets the firmware (%s, for the receiver: %s)',
  async (mode, isForReceiver, text, version) => {
    const payload = {
      deviceId: 'A',
      mode,
      fwVersion: '4040',
      dongleVersion: '32',
      dfuPackageInfo: { isForReceiver },
    };
    sendNotice('StoreMutationNotice', { mutation: 'UPDATE_DEVICE_PROPERTIES', payload });
    const dialog = document.createElement('div');
    createApp(DialogUpdate, { showDialog: true }).mount(dialog);
    await nextTick();
    expect(dialog.textContent).toContain(t(text));
    expect(dialog.textContent).toContain(`${t('CurrentFirmware')}${version}`);
  },
);
