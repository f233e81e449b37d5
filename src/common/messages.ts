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
 * Every message between the page and the main side, one row each.
 * A request goes to the main side, a question does too and gets a reply, a notice goes to the page.
 */
type Kind = 'request' | 'question' | 'notice';

interface Row<K extends Kind, Payload, Reply = void> {
  readonly kind: K;
  /** Only for the compiler. */
  readonly types?: { payload: Payload; reply: Reply };
}

// NoInfer: the table's own type would otherwise make every omitted payload an unknown one.
const request = <Payload = void>(): Row<'request', NoInfer<Payload>> => ({ kind: 'request' });
const question = <Payload, Reply>(): Row<'question', Payload, Reply> => ({ kind: 'question' });
const notice = <Payload = void>(): Row<'notice', NoInfer<Payload>> => ({ kind: 'notice' });

interface ForDevice {
  deviceId: string;
}

/** What a driver tells the page about its device. */
interface FromDevice<Payload = Record<string, never>> extends ForDevice {
  payload: Payload;
}

/** A progress of 100 or a negative `ret` ends the update. */
export interface UpgradeStatus {
  ret: number;
  progress: number;
  messags?: string;
}

export interface ProfileSectionRequest extends ForDevice {
  propertyName?: string;
  propertyValue?: unknown;
  properties?: Record<string, unknown>;
  profileIndex?: Slot;
}

export interface ProfileResetRequest extends ForDevice {
  /** A section, several, or none for the whole profile. */
  type?: string | string[];
  /** What a page sets back itself, in place of what the driver knows. */
  properties?: Record<string, unknown>;
  profileIndex?: Slot;
}

export type CalibrationPart = 'sticks' | 'triggers' | 'motion' | 'triggers_sticks';

export interface CalibrateRequest extends ForDevice {
  /** 0 starts, 1 finishes, 2 gives up. */
  calType: 0 | 1 | 2;
  calPart?: CalibrationPart;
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

/** What the page may ask of one device's driver through `DeviceRequest`. */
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
/** The payload of each request type; the driver gets it alone. */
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

export const messages = {
  // the window
  WindowMinimizeRequest: request(),
  WindowMaximizeRequest: request(),
  /** The page has nothing more to save. */
  WindowCloseRequest: request(),
  /** The window is to close, and waits a moment for the page's request. */
  WindowClosingNotice: notice(),
  /**
   * Whether it is seen: only the page knows, as its window can be minimised, or covered by a game. The answer comes after
   * what makes up for the time in which it was not.
   */
  PageSeenRequest: question<boolean, void>(),
  DevToolsRequest: request(),
  QuitRequest: request(),

  // the shared store
  StoreConnectRequest: question<void, RootState>(),
  StoreDispatchRequest: request<AnyDispatch>(),
  StoreDispatchPromiseRequest: question<AnyDispatch, void>(),
  /** The answer comes after the changes from all requests before it. */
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
  /** The path of a controller that has stopped telling how it is held. */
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

  // raised by drivers for one device, under these very names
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
  /** The player picks a file. A page's own chooser only opens after a click or a key, never after a controller's press. */
  PictureFileRequest: question<void, Uint8Array<ArrayBuffer> | undefined>(),
} as const satisfies Record<string, Row<Kind, unknown, unknown>>;

type Messages = typeof messages;
type Named<K extends Kind> = {
  [Name in keyof Messages]: Messages[Name]['kind'] extends K ? Name : never;
}[keyof Messages];

export type RequestName = Named<'request'>;
export type QuestionName = Named<'question'>;
export type NoticeName = Named<'notice'>;
export type PayloadOf<Name extends keyof Messages> = NonNullable<Messages[Name]['types']>['payload'];
export type ReplyOf<Name extends QuestionName> = NonNullable<Messages[Name]['types']>['reply'];

/** Notices that drivers name themselves when they announce something about their device. */
export type DeviceNoticeName = {
  [Name in NoticeName]: PayloadOf<Name> extends FromDevice<unknown> ? Name : never;
}[NoticeName];

/** The arguments after a message's name: its payload, or nothing. */
export type PayloadArguments<Name extends keyof Messages> = [PayloadOf<Name>] extends [void]
  ? []
  : [payload: PayloadOf<Name>];

export const isMessage = (name: unknown, kind: Kind): boolean =>
  typeof name === 'string' && Object.hasOwn(messages, name) && messages[name as keyof Messages].kind === kind;
