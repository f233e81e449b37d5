import type { NoticeName, PayloadOf } from '#common/messages.ts';
import { appStore } from '../store/app-store.ts';
import { followSight, forgetController, tellColours, tellInput } from './live-notices.ts';
import { tellPage } from './page-channel.ts';
import {
  deviceEventEmitter,
  mainEventBus,
  type BusEvents,
  type MainEvents,
} from '../events/event-channels.ts';

type NoticeTaking<Payload> = {
  [Name in NoticeName]: [Payload] extends [PayloadOf<Name>] ? Name : never;
}[NoticeName];

/** Events that the page gets as they are, and under which name. */
const deviceNotices: { [Event in keyof MainEvents]?: NoticeTaking<MainEvents[Event]> } = {
  onDfuProgressChanged: 'DriverProgressNotice',
  promptMsg: 'PromptNotice',
  onProfileRefresh: 'ProfileRefreshNotice',
  reqSyncProfile: 'ProfileResyncNotice',
  onReceivedCalibrationState: 'CalibrationStateNotice',
  h5seStateChanged: 'H5seStateNotice',
};

const busNotices: { [Event in keyof BusEvents]?: NoticeTaking<BusEvents[Event][0]> } = {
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
    tellPage(notice, payload as never);

function tellLeaving(deviceId: string): void {
  const { AppModel } = appStore.state;
  if (AppModel.CurrentDeviceId === deviceId) tellPage('CurrentDeviceRemovedNotice', deviceId);
  forgetController(deviceId);
}

/** Tells the page what drivers and updates announce. Call once. */
export function startWindowBridge(): void {
  for (const [event, notice] of Object.entries(deviceNotices))
    deviceEventEmitter.on(event as keyof MainEvents, forwardAs(notice));
  for (const [event, notice] of Object.entries(busNotices))
    mainEventBus.on(event as keyof typeof busNotices, forwardAs(notice));

  followSight();
  mainEventBus.on('gamepadStateChanged', tellInput);
  deviceEventEmitter.on('reqGetRgbStateAck', tellColours);
  deviceEventEmitter.on('reportRateSwitchSuccess', () => tellPage('ReportRateSwitchedNotice', true));
  deviceEventEmitter.on('deviceEventForward', ({ eventName, deviceId, payload }) =>
    tellPage(eventName, { deviceId, payload } as never),
  );
  deviceEventEmitter.on('disconnected', tellLeaving);
}
