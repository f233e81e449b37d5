import { beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import type { DeviceRecord } from '#common/records/device.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import { deviceEventEmitter, type DeviceEventName } from '../events/event-channels.ts';
import { listenToPage } from '../page/page-channel.ts';
import { registerRequestHandlers } from './request-handlers.ts';

const electron = vi.hoisted(() => ({
  ipcMain: { on: vi.fn() },
  shell: { openExternal: vi.fn(), showItemInFolder: vi.fn() },
  clipboard: { readText: () => 'copied', writeText: vi.fn() },
  app: { quit: vi.fn() },
}));
vi.mock('electron', () => electron);
vi.mock('../window/window-manager.ts', () => ({ windowManager: {} }));

let receive: (event: unknown, message: unknown) => Promise<void>;
const page = { isDestroyed: () => false, send: vi.fn() };

/** Sends a message as the page does, but without its type checks. */
const send = (name: string, payload?: unknown, url = 'app://bundle/index.html', id?: number): Promise<void> =>
  receive({ sender: page, senderFrame: { url } }, { name, payload, id });

async function ask(name: string, payload?: unknown): Promise<unknown> {
  await send(name, payload, undefined, 7);
  return page.send.mock.lastCall?.[1];
}

/** Listens to an event as the device's driver does, and returns the listener. */
function listen(event: DeviceEventName, deviceId: string, answer?: () => unknown): ReturnType<typeof vi.fn> {
  const listener = vi.fn(answer);
  deviceEventEmitter.onDevice(event, deviceId, listener);
  return listener;
}

beforeAll(() => {
  log.transports.console.level = false;
  listenToPage();
  receive = electron.ipcMain.on.mock.lastCall?.[1];
  registerRequestHandlers();
});
beforeEach(() => void vi.clearAllMocks());

describe('requests for a driver', () => {
  it('reach the device that they name, and no other', async () => {
    const [listenerA, listenerB] = [listen('reqQuickUpdate', 'A'), listen('reqQuickUpdate', 'B')];
    await send('DeviceRequest', { requestType: 'reqQuickUpdate', deviceId: 'A', payload: {} });
    expect(listenerA.mock.calls).toEqual([[{}]]);
    expect(listenerB).not.toHaveBeenCalled();
  });

  it('save a whole profile as the first slot', async () => {
    const listener = listen('saveProfile', 'A');
    await send('ProfileSaveRequest', { deviceId: 'A', profile: { ProfileName: 'P' } });
    expect(listener).toHaveBeenCalledWith({ deviceId: 'A', profile: { ProfileName: 'P' }, profileIndex: 1 });
  });

  it('ask the first device for its lights', async () => {
    appStore.dispatch('setDevice', { deviceId: 'first' } as DeviceRecord);
    const listener = listen('reqGetRgbState', 'first');
    await send('LedSyncRequest', { deviceId: 'A' });
    expect(listener).toHaveBeenCalledWith({ deviceId: 'A' });
  });

  it.each([
    ['an event of the transport', 'DeviceRequest', { requestType: 'recvdata', deviceId: 'A' }],
    ['no type', 'DeviceRequest', { deviceId: 'A' }],
    ['a name that every object has', 'DeviceRequest', { requestType: 'toString', deviceId: 'A' }],
    ['no device', 'VibrationRequest', { left: 1, right: 1, duration: 1 }],
    ['no payload', 'ProfileSectionRequest', undefined],
  ])('are dropped with a warning: %s', async (_, name, payload) => {
    const events = ['recvdata', 'undefined', 'toString', 'vibrate', 'reqSetProfileByProperty'];
    const listeners = events.flatMap((event) =>
      ['A', 'undefined'].map((device) => listen(event as DeviceEventName, device)),
    );
    const warn = vi.spyOn(log, 'warn');
    await send(name, payload);
    expect(warn).toHaveBeenCalledOnce();
    for (const listener of listeners) expect(listener).not.toHaveBeenCalled();
  });

  it('come from the program’s own page only', async () => {
    const listener = listen('vibrate', 'A');
    await send('IdentifyRequest', { deviceId: 'A' }, 'app://bundle.example/index.html');
    expect(listener).not.toHaveBeenCalled();
    await send('IdentifyRequest', { deviceId: 'A' });
    expect(listener).toHaveBeenCalledWith({ left: 255, right: 255, duration: 1000 });
  });
});

describe('a reset with result', () => {
  const failed = { success: false, messageKey: 'ResetToDefaultFailed' };
  const failingDriver = (): never => {
    throw new Error('driver');
  };

  it.each([
    ['nobody listens', [], failed],
    ['nothing comes back', [() => undefined], { success: true }],
    ['a key comes back', [() => ({ messageKey: 'K' })], { success: true, messageKey: 'K' }],
    ['the last answer is empty', [() => ({ messageKey: 'K' }), () => undefined], { success: true }],
    [
      'a driver refuses later',
      [async () => ({ success: false, messageKey: 'K' })],
      { success: false, messageKey: 'K' },
    ],
    ['a driver throws', [failingDriver], failed],
  ])('when %s', async (title, answers, payload) => {
    for (const answer of answers) listen('resetProfile', title, answer);
    expect(await ask('ProfileResetWithResultRequest', { deviceId: title })).toEqual({ reply: 7, payload });
  });

  it('ends with the first refusal', async () => {
    listen('resetProfile', 'two', () => ({ success: false }));
    const second = listen('resetProfile', 'two');
    await ask('ProfileResetWithResultRequest', { deviceId: 'two' });
    expect(second).not.toHaveBeenCalled();
  });
});

it.each([
  ['https://velkora.example/guide', true],
  ['http://velkora.example/', true],
  ['file:///etc/passwd', false],
  ['javascript:alert(1)', false],
  ['C:\\Windows\\notepad.exe', false],
  [undefined, false],
])('the link %s is opened: %s', async (url, opened) => {
  await send('OpenLinkRequest', { url });
  expect(electron.shell.openExternal.mock.calls).toEqual(opened ? [[url]] : []);
});
