import { EventEmitter } from 'node:events';
import type {
  DeviceNoticeName,
  DeviceRequestPayloads,
  PayloadOf,
  ProfileResetRequest,
  ProfileSectionRequest,
} from '#common/messages.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import type { AnyGamepadState } from '#common/records/gamepad.ts';
import type { Profile, ProfileSlot } from '#common/records/profile.ts';
import type { OperationResult } from '#common/records/reports.ts';

/** Events for one device: they are emitted under their name, a hyphen and the device's id. */
export interface DeviceEvents extends DeviceRequestPayloads {
  saveProfile: { deviceId: string; profile: Profile; profileIndex: ProfileSlot };
  /** The bytes of one input report. */
  recvdata: Uint8Array;
  /** The way to it was lost, and is there again. */
  regained: void;
  reqDfu: PayloadOf<'FirmwareUpdateRequest'>;
  heartBeat: void;
  reqGetRgbState: unknown;
  reqSwitchProfile: PayloadOf<'ProfileSlotRequest'>;
  resetProfile: ProfileResetRequest;
  reqSetProfileByProperty: ProfileSectionRequest;
  vibrate: { left: number; right: number; duration: number };
  reqSetLightStatus: PayloadOf<'LightStatusRequest'>;
  reqToCalibrate: PayloadOf<'CalibrateRequest'>;
  reqSetCalibrationState: PayloadOf<'CalibrationStateRequest'>;
}

/** Events that concern the whole main side. */
export interface MainEvents {
  deviceLoaded: DeviceRecord;
  /** It is here, and is read later. */
  deviceRecognized: DeviceRecord;
  deviceRemoved: string;
  disconnected: string;
  onDfuProgressChanged: PayloadOf<'DriverProgressNotice'>;
  profileHeartbeat: void;
  onProfileRefresh: PayloadOf<'ProfileRefreshNotice'>;
  reqSyncProfile: void;
  onReceivedCalibrationState: PayloadOf<'CalibrationStateNotice'>;
  reqGetRgbStateAck: PayloadOf<'LedColoursNotice'>;
  promptMsg: PayloadOf<'PromptNotice'>;
  destroy: void;
  /** The page before it has gone, and with it all that players did there. */
  pageLoaded: void;
  /** The program ends soon, without much time for last words, unless the player stays. */
  sessionEnding: void;
  h5seStateChanged: boolean;
  /** Reaches the page as a notice of that name. */
  deviceEventForward: {
    [Name in DeviceNoticeName]: { eventName: Name } & PayloadOf<Name>;
  }[DeviceNoticeName];
  reportRateSwitchSuccess: void;
}

export interface BusEvents {
  gamepadStateChanged: [path: string, oldState: AnyGamepadState, newState: AnyGamepadState];
  /** Nobody knows what it still holds. */
  gamepadSilent: [path: string];
  UDiskUpgradeStarted: [PayloadOf<'UpgradeStartedNotice'>];
  UDiskUpgradeProgressChange: [PayloadOf<'UpgradeProgressNotice'>];
  UDiskUpgradeFinished: [PayloadOf<'UpgradeFinishedNotice'>];
  keyDown: [PayloadOf<'KeyDownNotice'>];
  keyUp: [PayloadOf<'KeyUpNotice'>];
  rsMoving: [PayloadOf<'RightStickNotice'>];
  lsMoving: [PayloadOf<'LeftStickNotice'>];
}

export type DeviceEventName = keyof DeviceEvents;
/** A driver's answer counts only where the asker waits for it. */
type Listener<Payload> = (payload: Payload) => unknown;
type PayloadArgument<Payload> = [Payload] extends [void] ? [] : [payload: Payload];
type ResetAnswer = Partial<OperationResult> | undefined;
type ResetListener = (request: ProfileResetRequest) => ResetAnswer | Promise<ResetAnswer>;

export const deviceEventName = (event: DeviceEventName, deviceId: string): string => `${event}-${deviceId}`;

/** Carries requests to drivers and what drivers announce. Listeners run at once, in the order they came. */
class DeviceEventEmitter {
  readonly #emitter = new EventEmitter().setMaxListeners(0);

  on<Name extends keyof MainEvents>(name: Name, listener: Listener<MainEvents[Name]>): void {
    this.#emitter.on(name, listener);
  }

  off<Name extends keyof MainEvents>(name: Name, listener: Listener<MainEvents[Name]>): void {
    this.#emitter.off(name, listener);
  }

  emit<Name extends keyof MainEvents>(name: Name, ...payload: PayloadArgument<MainEvents[Name]>): void {
    this.#emitter.emit(name, ...payload);
  }

  onDevice<Name extends DeviceEventName>(
    name: Name,
    deviceId: string,
    listener: Listener<DeviceEvents[Name]>,
  ): void {
    this.#emitter.on(deviceEventName(name, deviceId), listener);
  }

  /** Without a listener, all of the name go. */
  offDevice<Name extends DeviceEventName>(
    name: Name,
    deviceId: string,
    listener?: Listener<DeviceEvents[Name]>,
  ): void {
    const event = deviceEventName(name, deviceId);
    if (listener) this.#emitter.off(event, listener);
    else this.#emitter.removeAllListeners(event);
  }

  emitDevice<Name extends DeviceEventName>(
    name: Name,
    deviceId: string,
    ...payload: PayloadArgument<DeviceEvents[Name]>
  ): void {
    this.#emitter.emit(deviceEventName(name, deviceId), ...payload);
  }

  /** For what comes thousands of times a second: the event's name is only put together once. */
  deviceChannel<Name extends DeviceEventName>(
    name: Name,
    deviceId: string,
  ): (payload: DeviceEvents[Name]) => void {
    const event = deviceEventName(name, deviceId);
    return (payload) => void this.#emitter.emit(event, payload);
  }

  /** For events that a table or a request names. */
  emitAny(name: DeviceEventName, deviceId: string, payload: unknown): void {
    this.#emitter.emit(deviceEventName(name, deviceId), payload);
  }

  /** Who can reset the device, for an asker that wants to know how it went. */
  resetListeners(deviceId: string): ResetListener[] {
    return this.#emitter.listeners(deviceEventName('resetProfile', deviceId)) as ResetListener[];
  }
}

export const deviceEventEmitter = new DeviceEventEmitter();

/** Live input and firmware updates. */
export const mainEventBus = new EventEmitter<BusEvents>();
