import type { DeviceRecord } from '../records/device.ts';
import type { AppUpdateState } from '../records/reports.ts';

export interface Language {
  code: string;
  text: string;
  /** True if the player has chosen the language. Otherwise it is the system's. */
  byUser: boolean;
}

/** The sizes of the page's main parts, in pixels. */
export interface AppDomRect {
  width: number;
  height?: number;
  toolBarHeight: number;
  bottomBarHeight: number;
  bottomBarTop: number;
}

/** Which firmware package a controller or receiver needs when it has restarted as a drive to be flashed. */
export interface DriveNeeds {
  UdiskProductName: string;
  UDiskVersionId: string;
  Type: string | number;
  ManualPackagePath: string;
}

/**
 * Which package the next drive of a kind gets: the one for the controller that was the last to restart as such a drive,
 * and hasn't reconnected. Drives of one kind can't be told apart.
 */
export interface UDiskUpdateInfo extends DriveNeeds {
  /** The controllers that may still show up as this kind of drive. `update-ledger.ts` makes the identities. */
  underWay: string[];
  /**
   * The package types of all controllers that have ever restarted as this kind of drive and haven't reconnected, by
   * their identities. The newest is the last.
   */
  missing: Record<string, string>;
}

/** The firmware update that the player has requested for a device, until the player has seen how it ended. */
export interface DeviceUpdate {
  deviceId: string;
  deviceName: string;
  stage: 'awaited' | 'running' | 'done' | 'failed';
}

export const isUnderWay = ({ stage }: DeviceUpdate): boolean => stage === 'awaited' || stage === 'running';

/** A connected controller whose settings are still being read. */
export type LoadingDevice = Pick<DeviceRecord, 'deviceId' | 'productType' | 'AssetsFolder'>;

/** The state that the main side keeps, and that each page has a replica of. */
export interface AppState {
  Devices: DeviceRecord[];
  /** Controllers stay here until they are listed in `Devices` or disconnect. */
  LoadingDevices: LoadingDevice[];
  /** Null after the current device was removed. */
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
  /** True if the running update was requested in a dialog, which shows its progress. */
  isManualUpdating: boolean;
  /** At most one for each device. */
  deviceUpdates: DeviceUpdate[];
  appDomRect: AppDomRect;
  customizeColors: string[];
  tryGripMotor: boolean;
  /** One for each kind of drive, the newest last. */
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
