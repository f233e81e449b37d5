import type { ModelFeatures } from './features.ts';
import type { LightProfile, Profile, ProfileSlot } from './profile.ts';

export interface FirmwarePackage {
  Type?: number | string;
  Version: string;
  /** Below the firmware folder. */
  Path: string;
  Identifier?: string;
  MinimumVersion?: string;
  TipsText?: string;
  FallbackType?: string;
  ManualLink?: string;
  /** Seconds. */
  EstimatedDuration?: number;
  WhiteListPids?: number[] | string;
  hasUpdate?: boolean;
  mustUpdateFirst?: boolean;
  /** The receiver takes it, not the controller behind it. */
  isForReceiver?: boolean;
  ProductName?: string;
  Cover?: string;
  ManualPackagePath?: string;
  RemoteVersion?: string;
  RemotePath?: string;
  LocalVersion?: string;
  LocalPath?: string;
  ControllerFirmware?: FirmwarePackage;
}

/** Which keys drive the program from the controller. */
export interface SpecialKeys {
  SelectBtn: string[];
  CancelBtn: string[];
  NavigationKeys: string[];
}

/** What the catalogue says about one connected device. */
export interface DeviceConfig {
  deviceName: string;
  cover: string;
  productType: string;
  model: string;
  mode: 'Wired' | 'Wireless';
  AssetsFolder: string;
  PackedFirmware?: FirmwarePackage | FirmwarePackage[] | null;
  Theme?: string;
  Mapping?: Record<string, string>;
  DefaultMapping?: Record<string, string>;
  MappingList?: string[];
  MacorMappingList?: string[];
  CanMappingKeys?: string[];
  SpecialMapping?: Record<string, string[]>;
  Special?: SpecialKeys;
  GamepadInputDispatch?: { mode?: string; originalFirstKeys?: string[] };
  ManualLink?: string;
  UDiskVersionId?: string;
  UdiskProductName?: string;
  features?: ModelFeatures;
}

export interface DeviceLiveState {
  chargeState: number;
  batteryLevel: number;
  macroRecordState: number | boolean;
  recordKey: number | string;
  l3Raw: boolean;
  r3Raw: boolean;
  turboOn?: boolean;
  /** Its own address, which stays whatever it is plugged into. */
  mac?: string;
}

export interface DeviceRecord extends DeviceConfig {
  deviceId: string;
  /** The same for all interfaces of one controller. */
  uniqueId?: string;
  currentProfileIndex: ProfileSlot;
  currentProfileName?: string;
  fwVersion: string;
  dongleVersion: string;
  device: { vendorId: number; productId: number; path: string; [further: string]: unknown };
  state: DeviceLiveState;
  /** What the player has put on its screen, as the address of the data. Empty while that shows its own picture. */
  wallpaper?: string;
  dfuPackageInfo?: FirmwarePackage | null;
  /** True for each slot that is still being read; absent where all are read before the device is listed. */
  profileLoadingState?: Partial<Record<ProfileSlot, boolean>>;
  /** An empty record until the slot is read. */
  profile1?: Partial<Profile>;
  profile2?: Partial<Profile>;
  profile3?: Partial<Profile>;
  profile4?: Partial<Profile>;
  profileShift?: Partial<Profile>;
  profileLight?: Partial<LightProfile>;
}
