import type { DeviceRecord } from '../records/device.ts';
import type { AppUpdateState } from '../records/reports.ts';

export interface Language {
  code: string;
  text: string;
  /** False while it follows the system's language. */
  byUser: boolean;
}

export interface AppDomRect {
  width: number;
  height?: number;
  toolBarHeight: number;
  bottomBarHeight: number;
  bottomBarTop: number;
}

/** What a controller or receiver needs that is to take firmware as a drive. */
export interface DriveNeeds {
  UdiskProductName: string;
  UDiskVersionId: string;
  Type: string | number;
  ManualPackagePath: string;
}

/** What the next drive of a kind gets: what the one needs that was sent off last, and is still away. */
export interface UDiskUpdateInfo extends DriveNeeds {
  /** Who may still come for it. */
  underWay: string[];
  /** The types, as texts, of all that were sent off, however long ago, and are still away. */
  missing: Record<string, string>;
}

/** The update that a player has asked a device to take, until its end has been seen. */
export interface DeviceUpdate {
  deviceId: string;
  deviceName: string;
  stage: 'awaited' | 'running' | 'done' | 'failed';
}

export const isUnderWay = ({ stage }: DeviceUpdate): boolean => stage === 'awaited' || stage === 'running';

/** A controller that is being read. */
export type LoadingDevice = Pick<DeviceRecord, 'deviceId' | 'productType' | 'AssetsFolder'>;

export interface AppState {
  Devices: DeviceRecord[];
  /** Each leaves when it is listed above or goes. */
  LoadingDevices: LoadingDevice[];
  /** Null once the current device was removed. */
  CurrentDeviceId: string | null;
  language: Language;
  systemLanguage: string;
  focused: boolean;
  currentTheme: string;
  previewTheme: string;
  appVersion: string;
  appUpdateState: AppUpdateState;
  isTestMode: boolean;
  buttonTestRawKeyMode: boolean;
  editing: boolean;
  isGamepadMode: boolean;
  isMaximized: boolean;
  pageTitle: string;
  showQuickAction: boolean;
  isUpdating: boolean;
  /** The update that runs is shown where the player asked for it. */
  isManualUpdating: boolean;
  /** Each device's own, at most one. */
  deviceUpdates: DeviceUpdate[];
  appDomRect: AppDomRect;
  customizeColors: string[];
  tryGripMotor: boolean;
  /** One for each kind of drive, the newest at the end. */
  lastUDiskUpdateInfo: UDiskUpdateInfo[];
  connectedProductTypes: string[];
  connectedProductAssetsFolders: Record<string, string>;
}

export interface RootState {
  AppModel: AppState;
}

export const defaultState = (): RootState => ({
  AppModel: {
    Devices: [],
    LoadingDevices: [],
    CurrentDeviceId: '',
    language: { code: 'en_US', text: 'ENGLISH', byUser: false },
    systemLanguage: '',
    focused: true,
    currentTheme: 'dark',
    previewTheme: '',
    appVersion: '',
    appUpdateState: {
      status: 'idle',
      currentVersion: '',
      latestVersion: '',
      progress: 0,
      downloadUrl: '',
      releaseNotes: '',
    },
    isTestMode: false,
    buttonTestRawKeyMode: false,
    editing: false,
    isGamepadMode: true,
    isMaximized: false,
    pageTitle: '',
    showQuickAction: false,
    isUpdating: false,
    isManualUpdating: false,
    deviceUpdates: [],
    appDomRect: { width: 1300, toolBarHeight: 30, bottomBarHeight: 30, bottomBarTop: 800 },
    customizeColors: [],
    tryGripMotor: true,
    lastUDiskUpdateInfo: [
      {
        UdiskProductName: '',
        UDiskVersionId: '',
        Type: '',
        ManualPackagePath: '',
        underWay: [],
        missing: {},
      },
    ],
    connectedProductTypes: [],
    connectedProductAssetsFolders: {},
  },
});
