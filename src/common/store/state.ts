import type { DeviceRecord } from '../records/device.ts';
import type { AppUpdateState } from '../records/reports.ts';

export interface Language {
  code: string;
  text: string;
  /** True if the player has chosen this language, and false if it's the system's language. */
  byUser: boolean;
}

/** The sizes and positions of the page's main parts, in pixels. */
export interface AppDomRect {
  width: number;
  height?: number;
  toolBarHeight: number;
  bottomBarHeight: number;
  bottomBarTop: number;
}

/** Which firmware package a controller or receiver needs after it has restarted as a drive. */
export interface DriveNeeds {
  /** The name and the version id of the drive. Together, they tell which kind of drive the device restarts as. */
  UdiskProductName: string;
  UDiskVersionId: string;
  Type: string | number;
  /** The path of the package that the player has chosen from the disk. Empty if the program chooses the package. */
  ManualPackagePath: string;
}

/**
 * Notes which package the next drive of a kind needs. Drives of a kind look alike, so each gets the package of the
 * device that was the last to restart as such a drive and hasn't reconnected yet.
 */
export interface UDiskUpdateInfo extends DriveNeeds {
  /** The identities of the devices that may still connect as this kind of drive. See `update-ledger.ts`. */
  underWay: string[];
  /** The package type of each device that hasn't reconnected yet, by its identity. The latest to restart comes last. */
  missing: Record<string, string>;
}

/** A firmware update that the player has requested. It's kept until the player has seen how it ended. */
export interface DeviceUpdate {
  deviceId: string;
  deviceName: string;
  stage: 'awaited' | 'running' | 'done' | 'failed';
}

export const isUpdateUnfinished = ({ stage }: DeviceUpdate): boolean =>
  stage === 'awaited' || stage === 'running';

export type LoadingDevice = Pick<DeviceRecord, 'deviceId' | 'productType' | 'AssetsFolder'>;

export interface AppState {
  Devices: DeviceRecord[];
  /** The controllers that are being read. They move to `Devices` once the pages can show them. */
  LoadingDevices: LoadingDevice[];
  /** The id of the device that the page shows. Null if that device has disconnected, and empty at the start. */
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
  /** True if a firmware update was started in a dialog, which shows its progress. */
  isManualUpdating: boolean;
  /** The firmware updates that the player has requested, at most one for each device. */
  deviceUpdates: DeviceUpdate[];
  appDomRect: AppDomRect;
  customizeColors: string[];
  tryGripMotor: boolean;
  /** The notes on drives that need firmware, one for each kind of drive. The newest note is the last. */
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
