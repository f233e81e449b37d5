import type { DeviceRecord, FirmwarePackage } from './records/device.ts';
import type { GamepadStateChange } from './records/gamepad.ts';
import type { Profile, ProfileSlot, Side, Slot } from './records/profile.ts';
import type {
  AppUpdateState,
  FirmwareNotes,
  LightColourReport,
  LogUploadStatus,
  OperationResult,
  Prompt,
} from './records/reports.ts';
import type { AnyDispatch, AnyMutation } from './store/mutations.ts';
import type { RootState } from './store/state.ts';

/**
 * The kinds of messages between the page and the main side. The page sends requests, which get no reply, and questions,
 * which get one. The main side sends notices.
 */
type MessageKind = 'request' | 'question' | 'notice';

interface MessageType<Kind extends MessageKind, Payload, Reply = void> {
  readonly kind: Kind;
  /** Never set. It only tells the compiler the types. */
  readonly types?: { payload: Payload; reply: Reply };
}

// Without `NoInfer`, the payload of `request()` would be `unknown` instead of `void`, inferred from the table's type.
const request = <Payload = void>(): MessageType<'request', NoInfer<Payload>> => ({ kind: 'request' });
const question = <Payload, Reply>(): MessageType<'question', Payload, Reply> => ({ kind: 'question' });
const notice = <Payload = void>(): MessageType<'notice', NoInfer<Payload>> => ({ kind: 'notice' });

/** The common part of all messages that concern one device. */
interface ForDevice {
  deviceId: string;
}

/** A driver's notice about its device. */
interface FromDevice<Payload = Record<string, never>> extends ForDevice {
  payload: Payload;
}

/** The state of a running firmware update. It has succeeded at a progress of 100, and failed if `ret` is negative. */
export interface UpgradeStatus {
  ret: number;
  /** In per cent. */
  progress: number;
  messags?: string;
}

/** Changes one section of a profile, by `propertyName` and `propertyValue`, or several, by `properties`. */
export interface ProfileSectionRequest extends ForDevice {
  propertyName?: string;
  propertyValue?: unknown;
  properties?: Record<string, unknown>;
  /** The current slot if omitted. */
  profileIndex?: Slot;
}

export interface ProfileResetRequest extends ForDevice {
  /** The sections to reset. The whole profile if omitted. */
  type?: string | string[];
  /** The page's own defaults, by section. They are used instead of the driver's, and `type` is ignored. */
  properties?: Record<string, unknown>;
  /** The current slot if omitted. */
  profileIndex?: Slot;
}

export type CalibrationPart = 'sticks' | 'triggers' | 'motion' | 'triggers_sticks';

export interface CalibrateRequest extends ForDevice {
  /** 0 starts the calibration, 1 finishes it, 2 cancels it. */
  calType: 0 | 1 | 2;
  calPart?: CalibrationPart;
  /** The parts to calibrate, as the controller's bits. Used instead of `calPart` if set. */
  calPartBits?: number;
}

export interface CalibrationProgress {
  isCalMode: boolean;
  LS: boolean;
  RS: boolean;
  LT: boolean;
  RT: boolean;
  Sensor: boolean;
}

/** The types of `DeviceRequest`: what the page may request from the driver of a device. */
export const deviceRequests = {
  reqSetNotifyType: request<{ isTestMode?: boolean; rawKeyMode?: boolean }>(),
  reqSetMacroRecordStatus: request<{ key: string; recordState: number }>(),
  reqBackToLastProfile: request(),
  syncFromMasterProfile: request(),
  reqExportProfileClipboard: request<{ profileIndex?: ProfileSlot }>(),
  reqImportProfileClipboard: request<{ profileIndex?: ProfileSlot }>(),
  reqSetStickCenter: request<{
    side: Side;
    payload: { direction: 'left' | 'right' | 'up' | 'down'; x: number; y: number };
  }>(),
  reqQuickUpdate: request(),
  reqQuickUpdateWithPrompt: request(),
  reqSelectFileToUpdate: request(),
  pickAImage: request<{ imageData: string; width: number; height: number }>(),
  resetScreenWallpaper: request(),
} as const;

export type DeviceRequestType = keyof typeof deviceRequests;
/** The payload of each type of `DeviceRequest`. The driver receives only this part of the request. */
export type DeviceRequestPayloads = {
  [Type in DeviceRequestType]: NonNullable<(typeof deviceRequests)[Type]['types']>['payload'];
};

export type DeviceRequest = {
  [Type in DeviceRequestType]: ForDevice & { requestType: Type } & ([DeviceRequestPayloads[Type]] extends [
      void,
    ]
      ? { payload?: Record<string, never> }
      : { payload: DeviceRequestPayloads[Type] });
}[DeviceRequestType];

export interface ClipboardResult {
  success: boolean;
  errorCode: string;
}

export interface WallpaperResult {
  success: boolean;
  messageKey: string;
  error: string | null;
  savedPath: string | null;
}

export type LogLevel = 'debug' | 'info' | 'warn' | 'error';

/** All messages. A new one gets a row here, and a handler on the side that receives it. */
export const messages = {
  // the window
  WindowMinimizeRequest: request(),
  WindowMaximizeRequest: request(),
  /** Closes the window, after the page has sent its pending edits. Also the answer to `WindowClosingNotice`. */
  WindowCloseRequest: request(),
  /** The window is about to close, and waits a few seconds for the page's `WindowCloseRequest`. */
  WindowClosingNotice: notice(),
  /**
   * Tells whether the page is visible. Only the page knows: its window can be minimised, or covered by a game. The
   * reply comes after the notices that the page has missed while it was hidden.
   */
  PageSeenRequest: question<boolean, void>(),
  DevToolsRequest: request(),
  QuitRequest: request(),

  // the shared store
  StoreConnectRequest: question<void, RootState>(),
  StoreDispatchRequest: request<AnyDispatch>(),
  StoreDispatchPromiseRequest: question<AnyDispatch, void>(),
  /** The reply arrives after the mutations that all earlier requests have caused. */
  StoreSettledRequest: question<void, void>(),
  StoreMutationNotice: notice<AnyMutation>(),

  // profiles
  ProfileSlotRequest: request<ForDevice & { profileIndex: ProfileSlot }>(),
  ProfileSectionRequest: request<ProfileSectionRequest>(),
  ProfileResetRequest: request<ProfileResetRequest>(),
  ProfileResetWithResultRequest: question<ProfileResetRequest, OperationResult>(),
  ProfileRenameRequest: request<unknown>(),
  ProfileSaveRequest: request<ForDevice & { profile: Profile }>(),
  ProfileRefreshNotice: notice<ForDevice & { profileNum: Slot; profile: Partial<Profile> }>(),
  ProfileResyncNotice: notice(),

  // devices
  DeviceRequest: request<DeviceRequest>(),
  VibrationRequest: request<ForDevice & { left: number; right: number; duration: number }>(),
  IdentifyRequest: request<ForDevice>(),
  LightStatusRequest: request<ForDevice & { isPlaying: boolean; frameIndex?: number }>(),
  LedSyncRequest: request<unknown>(),
  CalibrateRequest: request<CalibrateRequest>(),
  CalibrationStateRequest: request<ForDevice & { state: number }>(),
  HeartbeatRequest: request(),
  PauseHeartbeatRequest: request(),
  ResumeHeartbeatRequest: request(),
  GamepadStateNotice: notice<GamepadStateChange>(),
  /** The path of a controller that has stopped sending input reports. */
  GamepadSilentNotice: notice<string>(),
  LedColoursNotice: notice<LightColourReport>(),
  CurrentDeviceRemovedNotice: notice<DeviceRecord['deviceId']>(),
  ReportRateSwitchedNotice: notice<true>(),
  CalibrationStateNotice: notice<unknown>(),
  H5seStateNotice: notice<boolean>(),
  KeyDownNotice: notice<unknown>(),
  KeyUpNotice: notice<unknown>(),
  RightStickNotice: notice<unknown>(),
  LeftStickNotice: notice<unknown>(),

  // sent by drivers through the event `deviceEventForward`, which contains the name of the notice
  usbModeChanged: notice<FromDevice>(),
  CalibrationStateChanged: notice<FromDevice<CalibrationProgress>>(),
  ProfileClipboardExportResult: notice<FromDevice<ClipboardResult>>(),
  ProfileClipboardImportResult: notice<FromDevice<ClipboardResult>>(),
  SelectFileToUpdateFailed: notice<FromDevice>(),
  SelectFileToUpdateCancelled: notice<FromDevice>(),
  WallpaperUploadResult: notice<FromDevice<WallpaperResult>>(),

  // firmware
  ReturnToAppModeRequest: request<ForDevice>(),
  FirmwareUpdateRequest: request<ForDevice & { fwPath: string; dotNotFormatUfwPath?: boolean }>(),
  FirmwareNotesRequest: question<void, FirmwareNotes>(),
  UpgradeStartedNotice: notice<Partial<FirmwarePackage> & { smoothProgress?: boolean }>(),
  UpgradeProgressNotice: notice<UpgradeStatus>(),
  UpgradeFinishedNotice: notice<{ ret: number | boolean; success?: boolean }>(),
  DriverProgressNotice: notice<UpgradeStatus>(),

  // the program itself
  PromptNotice: notice<Prompt>(),
  /** The situation that a prompt described has ended. */
  PromptEndNotice: notice<Prompt>(),
  OpenLinkRequest: request<{ url: string }>(),
  AppUpdateStateRequest: request(),
  AppUpdateCheckRequest: request(),
  AppUpdateInstallRequest: request(),
  AppUpdateStateNotice: notice<AppUpdateState>(),
  LogRequest: request<{ level: LogLevel; items: unknown[] }>(),
  LogFolderRequest: request(),
  LogUploadRequest: question<void, LogUploadStatus>(),
  ClipboardReadRequest: question<void, string>(),
  ClipboardWriteRequest: question<string, void>(),
  /**
   * Lets the player pick a picture, and replies with the file's contents. The page can't do this itself: a browser
   * opens a file dialog only after a click or a key, and not after a press on a controller.
   */
  PictureFileRequest: question<void, Uint8Array<ArrayBuffer> | undefined>(),
} as const satisfies Record<string, MessageType<MessageKind, unknown, unknown>>;

type Messages = typeof messages;
type NameOf<Kind extends MessageKind> = {
  [Name in keyof Messages]: Messages[Name]['kind'] extends Kind ? Name : never;
}[keyof Messages];

export type RequestName = NameOf<'request'>;
export type QuestionName = NameOf<'question'>;
export type NoticeName = NameOf<'notice'>;
export type PayloadOf<Name extends keyof Messages> = NonNullable<Messages[Name]['types']>['payload'];
export type ReplyOf<Name extends QuestionName> = NonNullable<Messages[Name]['types']>['reply'];

/** The notices that drivers can send through the event `deviceEventForward`. */
export type DeviceNoticeName = {
  [Name in NoticeName]: PayloadOf<Name> extends FromDevice<unknown> ? Name : never;
}[NoticeName];

/** The arguments that follow a message's name in a call: its payload, or nothing if the message has none. */
export type PayloadArguments<Name extends keyof Messages> = [PayloadOf<Name>] extends [void]
  ? []
  : [payload: PayloadOf<Name>];

export const isMessage = (name: unknown, kind: MessageKind): boolean =>
  typeof name === 'string' && Object.hasOwn(messages, name) && messages[name as keyof Messages].kind === kind;
