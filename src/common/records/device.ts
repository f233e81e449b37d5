import type { ModelFeatures } from './features.ts';
import type { LightProfile, Profile, ProfileSlot } from './profile.ts';

export interface FirmwarePackage {
  Type?: number | string;
  Version: string;
  /** Relative to the firmware folder. */
  Path: string;
  Identifier?: string;
  MinimumVersion?: string;
  TipsText?: string;
  FallbackType?: string;
  ManualLink?: string;
  /** In seconds. */
  EstimatedDuration?: number;
  WhiteListPids?: number[] | string;
  hasUpdate?: boolean;
  mustUpdateFirst?: boolean;
  /** The package is for the receiver, and not for the controller that is connected through it. */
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

/** The controller's keys that operate the program. */
export interface SpecialKeys {
  SelectBtn: string[];
  CancelBtn: string[];
  NavigationKeys: string[];
}

/** What the catalogue knows about a connected device. */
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

/** What a controller reports by itself, apart from its input. */
export interface DeviceLiveState {
  chargeState: number;
  batteryLevel: number;
  macroRecordState: number | boolean;
  recordKey: number | string;
  l3Raw: boolean;
  r3Raw: boolean;
  turboOn?: boolean;
  /** The controller's hardware address, which stays the same wherever it is connected. */
  mac?: string;
}

/** All that the program knows about a connected device. */
export interface DeviceRecord extends DeviceConfig {
  deviceId: string;
  /** The same for all USB interfaces of one controller. */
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
  /** True for each slot that is still being read. Absent if all slots were read before the device was listed. */
  profileLoadingState?: Partial<Record<ProfileSlot, boolean>>;
  /** Each slot's profile is an empty record until it has been read. */
  profile1?: Partial<Profile>;
  profile2?: Partial<Profile>;
  profile3?: Partial<Profile>;
  profile4?: Partial<Profile>;
  profileShift?: Partial<Profile>;
  profileLight?: Partial<LightProfile>;
}
