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

/** The names of all notices that can have this payload. */
type NoticeWithPayload<Payload> = {
  [Name in NoticeName]: [Payload] extends [PayloadOf<Name>] ? Name : never;
}[NoticeName];

/** Events of `deviceEventEmitter` that the page gets as notices with the same payload. */
const deviceNotices: { [Event in keyof MainEvents]?: NoticeWithPayload<MainEvents[Event]> } = {
  onDfuProgressChanged: 'DriverProgressNotice',
  promptMsg: 'PromptNotice',
  promptEnded: 'PromptEndNotice',
  onProfileRefresh: 'ProfileRefreshNotice',
  reqSyncProfile: 'ProfileResyncNotice',
  onReceivedCalibrationState: 'CalibrationStateNotice',
  h5seStateChanged: 'H5seStateNotice',
};

/** Events of `mainEventBus` that the page gets as notices with the same payload. */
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

/**
 * Returns a function that sends an event's payload to the page as this notice. The cast is safe: the types of the two
 * tables make sure that the payload fits the notice.
 */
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
export function forwardEventsToPage(): void {
  for (const [event, notice] of Object.entries(deviceNotices) as [keyof MainEvents, NoticeName][])
    deviceEventEmitter.on(event, forwardAs(notice));
  for (const [event, notice] of Object.entries(busNotices) as [keyof BusEvents, NoticeName][])
    mainEventBus.on(event, forwardAs(notice));

  // The following events aren't in the tables, as they are sent with another payload, or cause more than a notice.
  mainEventBus.on('gamepadStateChanged', sendInput);
  deviceEventEmitter.on('reqGetRgbStateAck', sendLightColours);
  deviceEventEmitter.on('reportRateSwitchSuccess', () => notifyWindowPage('ReportRateSwitchedNotice', true));
  deviceEventEmitter.on('deviceEventForward', ({ eventName, deviceId, payload }) =>
    notifyWindowPage(eventName, { deviceId, payload } as never),
  );
  deviceEventEmitter.on('disconnected', handleDisconnected);
  // Input and light colours are only sent while the page is visible.
  followPageVisibility();
}
