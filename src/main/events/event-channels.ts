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

/** Events for the driver of one device. They are emitted under their name, a hyphen and the device's id. */
export interface DeviceEvents extends DeviceRequestPayloads {
  saveProfile: { deviceId: string; profile: Profile; profileIndex: ProfileSlot };
  /** The bytes of a report that the device has sent. */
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

/** Events for the whole main side. */
export interface MainEvents {
  deviceLoaded: DeviceRecord;
  /** The device is connected and identified, but it has to wait until it can be loaded. */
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
  /** A page has been loaded. The previous one is gone, and with it everything that the player was doing there. */
  pageLoaded: void;
  /**
   * The system is going to shut down or log off, unless the player cancels that. There may be no time for commands
   * later.
   */
  sessionEnding: void;
  h5seStateChanged: boolean;
  /** Is sent to the page as the notice `eventName`. */
  deviceEventForward: {
    [Name in DeviceNoticeName]: { eventName: Name } & PayloadOf<Name>;
  }[DeviceNoticeName];
  reportRateSwitchSuccess: void;
}

/** Events about live input and firmware updates. */
export interface BusEvents {
  gamepadStateChanged: [path: string, oldState: AnyGamepadState, newState: AnyGamepadState];
  /** The controller has stopped sending input, so it's unknown which keys are still pressed. */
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
/** What a listener returns is ignored, except by callers of `resetListeners`. */
type Listener<Payload> = (payload: Payload) => unknown;
type PayloadArgument<Payload> = [Payload] extends [void] ? [] : [payload: Payload];
type ResetResult = Partial<OperationResult> | undefined;
type ResetListener = (request: ProfileResetRequest) => ResetResult | Promise<ResetResult>;

export const deviceEventName = (event: DeviceEventName, deviceId: string): string => `${event}-${deviceId}`;

/**
 * Carries requests to the drivers, and events from them. Emitting calls all listeners at once, in the order in which
 * they were added.
 */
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

  /** Removes the listener, or all listeners of the event if none is given. */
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

  /**
   * Returns a function that emits the event. It builds the event's name only once, which matters for events that come
   * thousands of times a second.
   */
  deviceChannel<Name extends DeviceEventName>(
    name: Name,
    deviceId: string,
  ): (payload: DeviceEvents[Name]) => void {
    const event = deviceEventName(name, deviceId);
    return (payload) => void this.#emitter.emit(event, payload);
  }

  /** Emits an event whose name comes from a table or a request, so that its payload can't be checked by type. */
  emitAny(name: DeviceEventName, deviceId: string, payload: unknown): void {
    this.#emitter.emit(deviceEventName(name, deviceId), payload);
  }

  /** The listeners that reset the device, for callers that need the result. */
  resetListeners(deviceId: string): ResetListener[] {
    return this.#emitter.listeners(deviceEventName('resetProfile', deviceId)) as ResetListener[];
  }
}

export const deviceEventEmitter = new DeviceEventEmitter();

export const mainEventBus = new EventEmitter<BusEvents>();
