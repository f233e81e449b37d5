import type { KeyName } from '#common/key-names.ts';
import type { DeviceConfig, FirmwarePackage, SpecialKeys } from '#common/records/device.ts';
import type { ModelFeatures } from '#common/records/features.ts';

export type DriverName =
  'V6' | 'Z9Pro' | 'Z8MPro' | 'Z9Lite' | 'Z8M2' | 'P6S' | 'Z9XS' | 'Z9CE' | 'H5ProCE' | 'W4_8K';

type StickDirection = 'Up' | 'Down' | 'Left' | 'Right' | `${'Up' | 'Down'}${'Left' | 'Right'}`;

/** The native library has names of its own for some keys. */
type NativeKey = `Inner${'L' | 'R'}Stick${StickDirection}` | `T${1 | 2 | 3}` | `C${1 | 2 | 3 | 4}`;

type LabelledKey = KeyName | NativeKey | 'Keyboard';

/** What a controller calls itself while it takes new firmware as a drive. */
interface DriveNames {
  UdiskProductName?: string;
  /** Absent when any will do. */
  UDiskVersionId?: string;
}

export interface ModeEntry extends DriveNames {
  Mode: DeviceConfig['mode'];
  /** Model and edition. */
  AssetsFolder: string;
  Theme?: string;
  ConfigModeVid: number;
  ConfigModePid: number;
  UsagePage: number;
  GamepadUsagePage: number;
  /** The native library reports these two; they tell apart what shares a product id. */
  DeviceTypeId?: number;
  DeviceTypeThemeId?: number;
  /** Driven through the native library, whatever its usage page. */
  HandleByDll?: boolean;
  PackedFirmware?: FirmwarePackage;
  Cover?: string;
  features?: ModelFeatures;
}

/** Bytes that switch a device into its configuration mode. */
export interface ConfigMethod {
  Type: 'xinput' | 'hid';
  Vid: number;
  Pid: number;
  Command: number[];
}

/** A model, or, without modes, something that is only met while it takes firmware. */
export interface ModelEntry extends DriveNames {
  Model: string;
  ProductName: string;
  ProductType: string;
  Cover: string;
  ManualLink?: string;
  /** Several are told apart by their type. */
  PackedFirmware: FirmwarePackage | FirmwarePackage[];
  /** As a drive the controller doesn't say which package is its own; the time zone then decides. */
  PackageByTimeZone?: boolean;
  /** Until its library has been loaded anew. */
  CanBeMuteAfterUpdate?: boolean;
  /** How the pages name each key. */
  Mapping?: Partial<Record<LabelledKey, string>>;
  /** What an extra key does before anybody maps it. */
  DefaultMapping?: Partial<Record<KeyName | NativeKey, KeyName>>;
  /** What a key can be mapped to. */
  MappingList?: KeyName[];
  MacorMappingList?: KeyName[];
  CanMappingKeys?: KeyName[];
  /** Keys with targets of their own. */
  SpecialMapping?: Partial<Record<KeyName, KeyName[]>>;
  Special?: Record<keyof SpecialKeys, KeyName[]>;
  GamepadInputDispatch?: DeviceConfig['GamepadInputDispatch'];
  Theme?: string;
  Proxy?: DriverName;
  ConfigMethods?: ConfigMethod[];
  features?: ModelFeatures;
  Modes?: ModeEntry[];
}
