import type { ModelFeatures } from './features.ts';
import type { LightProfile, Profile, ProfileSlot } from './profile.ts';

export interface FirmwarePackage {
  /** Tells which devices the package is for, if a model has several packages. */
  Type?: number | string;
  Version: string;
  /** The path of the package, relative to the firmware folder. */
  Path: string;
  Identifier?: string;
  MinimumVersion?: string;
  TipsText?: string;
  FallbackType?: string;
  ManualLink?: string;
  /** How long an update takes, in seconds. The progress that the page shows follows this duration. */
  EstimatedDuration?: number;
  WhiteListPids?: number[] | string;
  hasUpdate?: boolean;
  mustUpdateFirst?: boolean;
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

/** The controller's keys with which the player operates the program. */
export interface SpecialKeys {
  SelectBtn: string[];
  CancelBtn: string[];
  NavigationKeys: string[];
}

/** What the catalogue says about a connected device. */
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

/** What changes on a device by itself, such as its battery level. The input is not included. */
export interface DeviceLiveState {
  chargeState: number;
  batteryLevel: number;
  macroRecordState: number | boolean;
  recordKey: number | string;
  l3Raw: boolean;
  r3Raw: boolean;
  turboOn?: boolean;
  /** The controller's hardware address. It stays the same, whichever USB port or receiver the controller uses. */
  mac?: string;
}

/** All that the program knows about a connected device. The store's list `Devices` has these records. */
export interface DeviceRecord extends DeviceConfig {
  deviceId: string;
  /** An id that all USB interfaces of one controller share. */
  uniqueId?: string;
  currentProfileIndex: ProfileSlot;
  currentProfileName?: string;
  fwVersion: string;
  dongleVersion: string;
  device: { vendorId: number; productId: number; path: string; [further: string]: unknown };
  state: DeviceLiveState;
  /** The player's picture on the controller's screen, as a data URL. Empty if the screen shows its own picture. */
  wallpaper?: string;
  dfuPackageInfo?: FirmwarePackage | null;
  /** True for each slot that is still being read. Missing if all slots were read before the device was listed. */
  profileLoadingState?: Partial<Record<ProfileSlot, boolean>>;
  /** The profile of each slot. Until the slot has been read, it's an empty object. */
  profile1?: Partial<Profile>;
  profile2?: Partial<Profile>;
  profile3?: Partial<Profile>;
  profile4?: Partial<Profile>;
  profileShift?: Partial<Profile>;
  profileLight?: Partial<LightProfile>;
}
