import type { DeviceRecord, FirmwarePackage } from './records/device.ts';
import type { GamepadStateChange } from './records/gamepad.ts';
import type { KeyProfile, Profile, ProfileSlot } from './records/profile.ts';
import type {
  AppUpdateState,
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

const request = <Payload = void>(): Row<'request', Payload> => ({ kind: 'request' });
const question = <Payload, Reply>(): Row<'question', Payload, Reply> => ({ kind: 'question' });
const notice = <Payload = void>(): Row<'notice', Payload> => ({ kind: 'notice' });

interface ForDevice {
  deviceId: string;
}

/** What a driver tells the page about its device. */
interface FromDevice<Payload = Record<string, never>> extends ForDevice {
  payload: Payload;
}

export interface ProfileSectionRequest extends ForDevice {
  propertyName?: string;
  propertyValue?: unknown;
  properties?: Record<string, unknown>;
  profileIndex?: ProfileSlot;
}

export interface ProfileResetRequest extends ForDevice {
  /** A section, several, or none for the whole profile. */
  type?: string | string[];
}

export interface DeviceRequest extends ForDevice {
  /** The event that the device's driver gets, with the payload alone. */
  requestType: string;
  payload?: unknown;
}

export interface ClipboardResult {
  success: boolean;
  errorCode: string;
}

export type LogLevel = 'debug' | 'info' | 'warn' | 'error';

export const messages = {
  // the window
  WindowMinimizeRequest: request(),
  WindowMaximizeRequest: request(),
  WindowCloseRequest: request(),
  DevToolsRequest: request(),
  QuitRequest: request(),

  // the shared store
  StoreConnectRequest: question<void, RootState>(),
  StoreDispatchRequest: request<AnyDispatch>(),
  StoreDispatchPromiseRequest: question<AnyDispatch, void>(),
  StoreMutationNotice: notice<AnyMutation>(),

  // profiles
  ProfileSlotRequest: request<{ profileIndex: ProfileSlot; deviceId?: string }>(),
  ProfileSectionRequest: request<ProfileSectionRequest>(),
  ProfileResetRequest: request<ProfileResetRequest>(),
  ProfileResetWithResultRequest: question<ProfileResetRequest, OperationResult>(),
  ProfileRenameRequest: request<unknown>(),
  ProfileSaveRequest: request<ForDevice & { profile: Profile }>(),
  KeyProfileRequest: request<ForDevice & { keyName: string; model: KeyProfile }>(),
  ProfileRefreshNotice: notice<
    ForDevice & { profileNum: ProfileSlot | 'Light'; profile: Partial<Profile> }
  >(),
  ProfileResyncNotice: notice<unknown>(),

  // devices
  DeviceRequest: request<DeviceRequest>(),
  VibrationRequest: request<ForDevice & { left: number; right: number; duration: number }>(),
  IdentifyRequest: request<ForDevice>(),
  LightStatusRequest: request<ForDevice & { isPlaying: boolean; frameIndex?: number }>(),
  LedSyncRequest: request<unknown>(),
  CalibrateRequest: request<ForDevice & { calType: unknown; [part: string]: unknown }>(),
  CalibrationStateRequest: request<ForDevice & { state: number }>(),
  HeartbeatRequest: request(),
  PauseHeartbeatRequest: request(),
  ResumeHeartbeatRequest: request(),
  GamepadStateNotice: notice<GamepadStateChange>(),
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
  CalibrationStateChanged: notice<FromDevice<Record<string, unknown>>>(),
  ProfileClipboardExportResult: notice<FromDevice<ClipboardResult>>(),
  ProfileClipboardImportResult: notice<FromDevice<ClipboardResult>>(),

  // firmware
  ReturnToAppModeRequest: request<ForDevice>(),
  FirmwareUpdateRequest: request<ForDevice & { fwPath: string; dotNotFormatUfwPath?: boolean }>(),
  UpgradeStartedNotice: notice<Partial<FirmwarePackage> & { smoothProgress?: boolean }>(),
  UpgradeProgressNotice: notice<{ ret: number; progress: number }>(),
  UpgradeFinishedNotice: notice<{ ret: number | boolean; success?: boolean }>(),
  DriverProgressNotice: notice<{ ret: number; progress: number }>(),

  // the program itself
  PromptNotice: notice<Prompt>(),
  LoadingStateNotice: notice<boolean>(),
  OpenLinkRequest: request<{ url: string }>(),
  AppUpdateStateRequest: request(),
  AppUpdateCheckRequest: request(),
  AppUpdateInstallRequest: request(),
  AppUpdateStateNotice: notice<AppUpdateState>(),
  LogRequest: request<{ level: LogLevel; items: unknown[] }>(),
  LogFolderRequest: request(),
  LogUploadRequest: request(),
  LogUploadStatusNotice: notice<LogUploadStatus>(),
  ClipboardReadRequest: question<void, string>(),
  ClipboardWriteRequest: question<string, void>(),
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

/** The arguments after a message's name: its payload, or nothing. */
export type PayloadArguments<Name extends keyof Messages> = [PayloadOf<Name>] extends [void]
  ? []
  : [payload: PayloadOf<Name>];

export const isMessage = (name: unknown, kind: Kind): boolean =>
  typeof name === 'string' && Object.hasOwn(messages, name) && messages[name as keyof Messages].kind === kind;
