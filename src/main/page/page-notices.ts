import type { NoticeName, PayloadOf } from '#common/messages.ts';
import { isDual, type AnyGamepadState, type GamepadState } from '#common/records/gamepad.ts';
import { appStore } from '../store/app-store.ts';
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
  reqGetRgbStateAck: 'LedColoursNotice',
  onProfileRefresh: 'ProfileRefreshNotice',
  reqSyncProfile: 'ProfileResyncNotice',
  onReceivedCalibrationState: 'CalibrationStateNotice',
  h5seStateChanged: 'H5seStateNotice',
};

const busNotices: { [Event in keyof BusEvents]?: NoticeTaking<BusEvents[Event][0]> } = {
  UDiskUpgradeStarted: 'UpgradeStartedNotice',
  UDiskUpgradeProgressChange: 'UpgradeProgressNotice',
  UDiskUpgradeFinished: 'UpgradeFinishedNotice',
  keyDown: 'KeyDownNotice',
  keyUp: 'KeyUpNotice',
  rsMoving: 'RightStickNotice',
  lsMoving: 'LeftStickNotice',
};

const forwardAs =
  (notice: NoticeName) =>
  (payload: unknown): void =>
    tellPage(notice, payload as never);

function changedSide(state: GamepadState, other: GamepadState): GamepadState {
  const changed: Partial<GamepadState> = {};
  for (const key in state)
    if (typeof state[key] !== 'boolean' || state[key] !== other[key]) changed[key] = state[key];
  return changed as GamepadState;
}

/**
 * Most keys stay as they are, the page has them from before, and a moving stick is told more than a hundred times a
 * second, each time copied on its way.
 */
const changedOf = (state: AnyGamepadState, other: AnyGamepadState): AnyGamepadState =>
  isDual(state) && isDual(other)
    ? {
        Mapped: changedSide(state.Mapped, other.Mapped),
        Original: changedSide(state.Original, other.Original),
      }
    : changedSide(state as GamepadState, other as GamepadState);

/** In milliseconds. A page that has been loaded meanwhile knows of no key yet. */
const ALL_KEYS_PACE = 1000;
/** When all keys of a controller were told, by its path. */
const allKeysTold = new Map<string, number>();

function tellInput(path: string, oldState: AnyGamepadState, newState: AnyGamepadState): void {
  const now = performance.now();
  if (oldState === newState || now - (allKeysTold.get(path) ?? -Infinity) > ALL_KEYS_PACE) {
    allKeysTold.set(path, now);
    tellPage('GamepadStateNotice', { path, oldState, newState });
  } else {
    const changes = { oldState: changedOf(oldState, newState), newState: changedOf(newState, oldState) };
    tellPage('GamepadStateNotice', { path, ...changes });
  }
}

/** The page hears of it while the store still knows the device. */
function handleDeviceRemoved(deviceId: string): void {
  const { AppModel } = appStore.state;
  if (AppModel.CurrentDeviceId === deviceId) tellPage('CurrentDeviceRemovedNotice', deviceId);
  deviceEventEmitter.emit('disconnected', deviceId);
  appStore.dispatch('removeDeviceById', deviceId);
}

/** Tells the page what drivers and updates announce. Call once. */
export function startWindowBridge(): void {
  for (const [event, notice] of Object.entries(deviceNotices))
    deviceEventEmitter.on(event as keyof MainEvents, forwardAs(notice));
  for (const [event, notice] of Object.entries(busNotices))
    mainEventBus.on(event as keyof typeof busNotices, forwardAs(notice));

  mainEventBus.on('gamepadStateChanged', tellInput);
  deviceEventEmitter.on('reportRateSwitchSuccess', () => tellPage('ReportRateSwitchedNotice', true));
  deviceEventEmitter.on('deviceEventForward', ({ eventName, deviceId, payload }) =>
    tellPage(eventName, { deviceId, payload } as never),
  );
  deviceEventEmitter.on('deviceLoaded', (device) => appStore.dispatch('setDevice', device));
  deviceEventEmitter.on('deviceRemoved', handleDeviceRemoved);
}
