import { EventEmitter } from 'node:events';
import type {
  DeviceRequest,
  PayloadOf,
  ProfileResetRequest,
  ProfileSectionRequest,
} from '#common/messages.ts';
import type { DeviceRecord, FirmwarePackage } from '#common/records/device.ts';
import type { AnyGamepadState } from '#common/records/gamepad.ts';
import type { Profile, ProfileSlot } from '#common/records/profile.ts';
import type { LightColourReport, OperationResult, Prompt } from '#common/records/reports.ts';

/** Events for one device: they are emitted under their name, a hyphen and the device's id. */
export interface DeviceEvents {
  saveProfile: { deviceId: string; profile: Profile; profileIndex: ProfileSlot };
  reqSetKeyProfile: PayloadOf<'KeyProfileRequest'>;
  switchProfile: { profileIndex: ProfileSlot };
  /** The bytes of one input report. */
  recvdata: Uint8Array;
  reqDfu: PayloadOf<'FirmwareUpdateRequest'>;
  heartBeat: void;
  reqGetRgbState: unknown;
  reqSwitchProfile: PayloadOf<'ProfileSlotRequest'>;
  resetProfile: ProfileResetRequest;
  reqSetProfileByProperty: ProfileSectionRequest;
  vibrate: { left: number; right: number; duration: number };
  reqSetLightStatus: PayloadOf<'LightStatusRequest'>;
  reqSetMacroRecordStatus: { key: string; recordState: number };
  reqQuickUpdate: unknown;
  reqQuickUpdateWithPrompt: unknown;
  reqBackToLastProfile: unknown;
  reqSetNotifyType: { isTestMode?: boolean; rawKeyMode?: boolean };
  reqExportProfileClipboard: { profileIndex?: ProfileSlot };
  reqImportProfileClipboard: { profileIndex?: ProfileSlot };
  reqToCalibrate: PayloadOf<'CalibrateRequest'>;
  loadProfileFailed: void;
  syncFromMasterProfile: unknown;
  reqSetStickCenter: { side: string; payload: unknown };
  reqSelectFileToUpdate: unknown;
  pickAImage: unknown;
  resetScreenWallpaper: unknown;
}

/** Events that concern the whole main side. */
export interface MainEvents {
  deviceAdded: { path: string; [further: string]: unknown };
  deviceLoaded: DeviceRecord;
  deviceRemoved: string;
  disconnected: string;
  onDfuProgressChanged: { ret: number; progress: number };
  profileHeartbeat: void;
  onProfileRefresh: PayloadOf<'ProfileRefreshNotice'>;
  reqSyncProfile: unknown;
  onReceivedCalibrationState: unknown;
  reqGetRgbStateAck: LightColourReport;
  promptMsg: Prompt;
  setLoadingState: boolean;
  destroy: void;
  h5seStateChanged: boolean;
  /** Reaches the page as a notice of that name. */
  deviceEventForward: { deviceId: string; eventName: string; payload: unknown };
  reportRateSwitchSuccess: void;
  GamepadStateChanged: { gamepadState: unknown };
  Update_YQ: { deviceId: string; packagePath: string };
}

export interface BusEvents {
  gamepadStateChanged: [path: string, oldState: AnyGamepadState, newState: AnyGamepadState];
  UDiskUpgradeStarted: [Partial<FirmwarePackage> & { smoothProgress?: boolean }];
  UDiskUpgradeProgressChange: [{ ret: number; progress: number }];
  UDiskUpgradeFinished: [{ ret: number | boolean; success?: boolean }];
  keyDown: [unknown];
  keyUp: [unknown];
  rsMoving: [unknown];
  lsMoving: [unknown];
}

export type DeviceEventName = keyof DeviceEvents;
/** A driver's answer counts only where the asker waits for it. */
type Listener<Payload> = (payload: Payload) => unknown;
type PayloadArgument<Payload> = [Payload] extends [void] ? [] : [payload: Payload];

export const deviceEventName = (event: DeviceRequest['requestType'], deviceId: string): string =>
  `${event}-${deviceId}`;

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

  /** For requests that name their event themselves. */
  emitAny({ requestType, deviceId, payload }: DeviceRequest): void {
    this.#emitter.emit(deviceEventName(requestType, deviceId), payload);
  }

  resetListeners(deviceId: string): Listener<ProfileResetRequest>[] {
    return this.#emitter.listeners(deviceEventName('resetProfile', deviceId)) as ((
      request: ProfileResetRequest,
    ) => OperationResult | undefined | Promise<OperationResult | undefined>)[];
  }
}

export const deviceEventEmitter = new DeviceEventEmitter();

/** Live input and firmware updates. */
export const mainEventBus = new EventEmitter<{ [Name in keyof BusEvents]: BusEvents[Name] }>();
