import type { NoticeName, PayloadOf } from '#common/messages.ts';
import { appStore } from '../store/app-store.ts';
import { followPageVisibility, forgetController, sendInput, sendLightColours } from './live-notices.ts';
import { notifyWindowPage } from './page-channel.ts';
import {
  deviceEventEmitter,
  mainEventBus,
  type BusEvents,
  type MainEvents,
} from '../events/event-channels.ts';

/** The notices that can have this payload. */
type NoticeWithPayload<Payload> = {
  [Name in NoticeName]: [Payload] extends [PayloadOf<Name>] ? Name : never;
}[NoticeName];

/**
 * Events of `deviceEventEmitter` that the page receives with their payload unchanged, and the names of their notices.
 */
const deviceNotices: { [Event in keyof MainEvents]?: NoticeWithPayload<MainEvents[Event]> } = {
  onDfuProgressChanged: 'DriverProgressNotice',
  promptMsg: 'PromptNotice',
  promptEnded: 'PromptEndNotice',
  onProfileRefresh: 'ProfileRefreshNotice',
  reqSyncProfile: 'ProfileResyncNotice',
  onReceivedCalibrationState: 'CalibrationStateNotice',
  h5seStateChanged: 'H5seStateNotice',
};

/** The same for events of `mainEventBus`. */
const busNotices: { [Event in keyof BusEvents]?: NoticeWithPayload<BusEvents[Event][0]> } = {
  UDiskUpgradeStarted: 'UpgradeStartedNotice',
  UDiskUpgradeProgressChange: 'UpgradeProgressNotice',
  UDiskUpgradeFinished: 'UpgradeFinishedNotice',
  gamepadSilent: 'GamepadSilentNotice',
  keyDown: 'KeyDownNotice',
  keyUp: 'KeyUpNotice',
  rsMoving: 'RightStickNotice',
  lsMoving: 'LeftStickNotice',
};

const forwardAs =
  (notice: NoticeName) =>
  (payload: unknown): void =>
    notifyWindowPage(notice, payload as never);

function handleDisconnected(deviceId: string): void {
  const { AppModel } = appStore.state;
  if (AppModel.CurrentDeviceId === deviceId) notifyWindowPage('CurrentDeviceRemovedNotice', deviceId);
  forgetController(deviceId);
}

/** Forwards the events of drivers and firmware updates to the page. Call once. */
export function startWindowBridge(): void {
  for (const [event, notice] of Object.entries(deviceNotices))
    deviceEventEmitter.on(event as keyof MainEvents, forwardAs(notice));
  for (const [event, notice] of Object.entries(busNotices))
    mainEventBus.on(event as keyof typeof busNotices, forwardAs(notice));

  followPageVisibility();
  mainEventBus.on('gamepadStateChanged', sendInput);
  deviceEventEmitter.on('reqGetRgbStateAck', sendLightColours);
  deviceEventEmitter.on('reportRateSwitchSuccess', () => notifyWindowPage('ReportRateSwitchedNotice', true));
  deviceEventEmitter.on('deviceEventForward', ({ eventName, deviceId, payload }) =>
    notifyWindowPage(eventName, { deviceId, payload } as never),
  );
  deviceEventEmitter.on('disconnected', handleDisconnected);
}
