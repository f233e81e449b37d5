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

/** The events that concern a single device. The device's driver handles most of them. */
export interface DeviceEvents extends DeviceRequestPayloads {
  saveProfile: { deviceId: string; profile: Profile; profileIndex: ProfileSlot };
  /** A report from the device. */
  recvdata: Uint8Array;
  /** The connection to the device had failed, and works again. */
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

/** The events that aren't for the driver of a single device. */
export interface MainEvents {
  deviceLoaded: DeviceRecord;
  /** The program has recognised a device, but can't read its settings yet. */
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
  promptEnded: PayloadOf<'PromptEndNotice'>;
  destroy: void;
  /** The window has loaded its page, perhaps again. What the player was doing on the previous page is over. */
  pageLoaded: void;
  /** The player shuts down or logs off, but can still cancel. This may be the last chance to send commands. */
  sessionEnding: void;
  h5seStateChanged: boolean;
  /** Makes the page get a notice about a device. `eventName` is the name of the notice. */
  deviceEventForward: {
    [Name in DeviceNoticeName]: { eventName: Name } & PayloadOf<Name>;
  }[DeviceNoticeName];
  reportRateSwitchSuccess: void;
}

/** The events about the controllers' input and about firmware updates. */
export interface BusEvents {
  gamepadStateChanged: [path: string, oldState: AnyGamepadState, newState: AnyGamepadState];
  /** The controller at this path has stopped reporting its input, so nobody knows which keys are still pressed. */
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
/** A function that handles an event. Its result is ignored, except by callers of `resetListeners`. */
type Listener<Payload> = (payload: Payload) => unknown;
type PayloadArgument<Payload> = [Payload] extends [void] ? [] : [payload: Payload];
type ResetResult = Partial<OperationResult> | undefined;
type ResetListener = (request: ProfileResetRequest) => ResetResult | Promise<ResetResult>;

/** Returns the name that an event has for a single device, such as `vibrate-5`. */
export const deviceEventName = (event: DeviceEventName, deviceId: string): string => `${event}-${deviceId}`;

/** Carries requests to the drivers, and events from them. All listeners are called before `emit` returns. */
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

  /** Removes a listener of a device's event, or all of them if none is given. */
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

  /** Returns a faster `emitDevice` for one event. That matters for input reports: there can be thousands a second. */
  deviceChannel<Name extends DeviceEventName>(
    name: Name,
    deviceId: string,
  ): (payload: DeviceEvents[Name]) => void {
    const event = deviceEventName(name, deviceId);
    return (payload) => void this.#emitter.emit(event, payload);
  }

  /** Like `emitDevice`, but for names that are only known at run time. The payload's type isn't checked. */
  emitAny(name: DeviceEventName, deviceId: string, payload: unknown): void {
    this.#emitter.emit(deviceEventName(name, deviceId), payload);
  }

  /** Returns the functions that reset a device's profile. Call them for their results, as `emitDevice` returns none. */
  resetListeners(deviceId: string): ResetListener[] {
    return this.#emitter.listeners(deviceEventName('resetProfile', deviceId)) as ResetListener[];
  }
}

export const deviceEventEmitter = new DeviceEventEmitter();

export const mainEventBus = new EventEmitter<BusEvents>();
