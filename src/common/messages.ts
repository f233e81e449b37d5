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
import type { ActionRequest, MutationMessage } from './store/mutations.ts';
import type { RootState } from './store/state.ts';

/** The page sends requests, and questions, which are requests with a reply. The main side sends notices. */
type MessageKind = 'request' | 'question' | 'notice';

interface MessageType<Kind extends MessageKind, Payload, Reply = void> {
  readonly kind: Kind;
  /** Always undefined. Only tells the compiler the types of the message's payload and reply. */
  readonly types?: { payload: Payload; reply: Reply };
}

// These functions make the rows of `messages`. The table's type allows any payload. Without `NoInfer`, the compiler
// would therefore allow any payload for a plain `request()`, too.
const request = <Payload = void>(): MessageType<'request', NoInfer<Payload>> => ({ kind: 'request' });
const question = <Payload, Reply>(): MessageType<'question', Payload, Reply> => ({ kind: 'question' });
const notice = <Payload = void>(): MessageType<'notice', NoInfer<Payload>> => ({ kind: 'notice' });

interface ForDevice {
  deviceId: string;
}

/** The payload of a notice that a driver sends about its device. */
interface FromDevice<Payload = Record<string, never>> extends ForDevice {
  payload: Payload;
}

/** How far a firmware update is. `progress` is in per cent, and 100 means success. A negative `ret` means failure. */
export interface UpgradeStatus {
  ret: number;
  progress: number;
  /** A text for the log, such as why the update has failed. */
  messags?: string;
}

interface ForProfile extends ForDevice {
  /** The slot of the profile. By default, the slot that the pages show. */
  profileIndex?: Slot;
}

/** Changes a profile: either the section `propertyName`, or all sections in `properties`. */
export interface ProfileSectionRequest extends ForProfile {
  propertyName?: string;
  propertyValue?: unknown;
  properties?: Record<string, unknown>;
}

export interface ProfileResetRequest extends ForProfile {
  /** The names of the sections to reset. By default, the whole profile is reset. */
  type?: string | string[];
  /** The new values of the sections. If given, the defaults and `type` are ignored. */
  properties?: Record<string, unknown>;
}

export type CalibrationPart = 'sticks' | 'triggers' | 'motion' | 'triggers_sticks';

export interface CalibrateRequest extends ForDevice {
  /** 0 starts the calibration, 1 finishes it, 2 cancels it. */
  calType: 0 | 1 | 2;
  calPart?: CalibrationPart;
  /** The parts to calibrate, as the controller expects them: one bit for each. Has priority over `calPart`. */
  calPartBits?: number;
}

/** Whether a calibration is running, and which parts are done: the sticks, the triggers and the gyro. */
export interface CalibrationProgress {
  isCalMode: boolean;
  LS: boolean;
  RS: boolean;
  LT: boolean;
  RT: boolean;
  Sensor: boolean;
}

/** The requests that the page sends to a driver in the message `DeviceRequest`, by their `requestType`. */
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
/** What the driver gets for each `requestType`: only the payload, and not the rest of the message `DeviceRequest`. */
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

/** All messages between page and main side. A new one needs a row here, and a handler on the side that gets it. */
export const messages = {
  WindowMinimizeRequest: request(),
  WindowMaximizeRequest: request(),
  /** Closes the window. The page sends its pending edits first, so this also answers `WindowClosingNotice`. */
  WindowCloseRequest: request(),
  /** Asks the page for its pending edits. The window waits a few seconds for the answer, `WindowCloseRequest`. */
  WindowClosingNotice: notice(),
  /** Tells whether the page is visible. If so, the page gets the newest input and light colours before the reply. */
  PageSeenRequest: question<boolean, void>(),
  DevToolsRequest: request(),
  QuitRequest: request(),

  StoreConnectRequest: question<void, RootState>(),
  StoreDispatchRequest: request<ActionRequest>(),
  StoreDispatchPromiseRequest: question<ActionRequest, void>(),
  /** The reply comes when the page has received all changes of the state that its earlier requests have caused. */
  StoreSettledRequest: question<void, void>(),
  StoreMutationNotice: notice<MutationMessage>(),

  ProfileSlotRequest: request<ForDevice & { profileIndex: ProfileSlot }>(),
  ProfileSectionRequest: request<ProfileSectionRequest>(),
  ProfileResetRequest: request<ProfileResetRequest>(),
  ProfileResetWithResultRequest: question<ProfileResetRequest, OperationResult>(),
  ProfileRenameRequest: request<unknown>(),
  ProfileSaveRequest: request<ForDevice & { profile: Profile }>(),
  ProfileRefreshNotice: notice<ForDevice & { profileNum: Slot; profile: Partial<Profile> }>(),
  ProfileResyncNotice: notice(),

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
  /** Says that a controller has stopped sending input reports. The payload is the controller's path. */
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

  // The notices that a driver sends about its device, through the event `deviceEventForward`.
  usbModeChanged: notice<FromDevice>(),
  CalibrationStateChanged: notice<FromDevice<CalibrationProgress>>(),
  ProfileClipboardExportResult: notice<FromDevice<ClipboardResult>>(),
  ProfileClipboardImportResult: notice<FromDevice<ClipboardResult>>(),
  SelectFileToUpdateFailed: notice<FromDevice>(),
  SelectFileToUpdateCancelled: notice<FromDevice>(),
  WallpaperUploadResult: notice<FromDevice<WallpaperResult>>(),

  ReturnToAppModeRequest: request<ForDevice>(),
  FirmwareUpdateRequest: request<ForDevice & { fwPath: string; dotNotFormatUfwPath?: boolean }>(),
  FirmwareNotesRequest: question<void, FirmwareNotes>(),
  UpgradeStartedNotice: notice<Partial<FirmwarePackage> & { smoothProgress?: boolean }>(),
  UpgradeProgressNotice: notice<UpgradeStatus>(),
  UpgradeFinishedNotice: notice<{ ret: number | boolean; success?: boolean }>(),
  DriverProgressNotice: notice<UpgradeStatus>(),

  PromptNotice: notice<Prompt>(),
  /** Makes the page hide a prompt, as what the prompt says is no longer true. */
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
   * Lets the player choose a picture. The reply is the file's contents, or undefined if the player cancels. The page
   * can't open a file dialog itself: browsers do that after a click, but not after a press on a controller.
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

export type DeviceNoticeName = {
  [Name in NoticeName]: PayloadOf<Name> extends FromDevice<unknown> ? Name : never;
}[NoticeName];

export type PayloadArguments<Name extends keyof Messages> = [PayloadOf<Name>] extends [void]
  ? []
  : [payload: PayloadOf<Name>];

/** True if there is a message of this kind and name. The compiler can't check names that come from another process. */
export const isMessageName = (name: unknown, kind: MessageKind): boolean =>
  typeof name === 'string' && Object.hasOwn(messages, name) && messages[name as keyof Messages].kind === kind;
