import type { KeyName } from '#common/key-names.ts';
import type { DeviceConfig, FirmwarePackage, SpecialKeys } from '#common/records/device.ts';
import type { ModelFeatures } from '#common/records/features.ts';

export type DriverName =
  'V6' | 'Z9Pro' | 'Z8MPro' | 'Z9Lite' | 'Z8M2' | 'P6S' | 'Z9XS' | 'Z9CE' | 'H5ProCE' | 'W4_8K';

type StickDirection = 'Up' | 'Down' | 'Left' | 'Right' | `${'Up' | 'Down'}${'Left' | 'Right'}`;

/** The native library has names of its own for some keys. */
type NativeKey = `Inner${'L' | 'R'}Stick${StickDirection}` | `T${1 | 2 | 3}` | `C${1 | 2 | 3 | 4}`;

type LabelledKey = KeyName | NativeKey | 'Keyboard';

/** How a controller identifies itself while it is a drive. */
interface DriveNames {
  UdiskProductName?: string;
  /** Undefined if drives with any version id match. */
  UDiskVersionId?: string;
}

/** A way in which a model connects, such as by cable, in one edition. */
export interface ModeEntry extends DriveNames {
  Mode: DeviceConfig['mode'];
  /** Such as `V6/White`: the model and the edition. */
  AssetsFolder: string;
  Theme?: string;
  ConfigModeVid: number;
  ConfigModePid: number;
  UsagePage: number;
  GamepadUsagePage: number;
  /** Tell apart models and editions that share a product id. The native library reports them. */
  DeviceTypeId?: number;
  DeviceTypeThemeId?: number;
  /** The native library configures the controller, whatever its usage page. */
  HandleByDll?: boolean;
  PackedFirmware?: FirmwarePackage;
  Cover?: string;
  features?: ModelFeatures;
}

/** A command that switches a device into its configuration mode. */
export interface ConfigMethod {
  Type: 'xinput' | 'hid';
  Vid: number;
  Pid: number;
  Command: number[];
}

/** A model. An entry without modes is a device that only shows up as a drive, such as a receiver. */
export interface ModelEntry extends DriveNames {
  Model: string;
  ProductName: string;
  ProductType: string;
  Cover: string;
  ManualLink?: string;
  /** If there are several, their `Type` tells for which devices they are. */
  PackedFirmware: FirmwarePackage | FirmwarePackage[];
  /** A drive doesn't tell which of several packages is its own. If nothing was noted either, the time zone decides. */
  PackageByTimeZone?: boolean;
  /** After an update, the controller may not answer until its native library has been loaded again. */
  CanBeMuteAfterUpdate?: boolean;
  /** How the pages name each key. */
  Mapping?: Partial<Record<LabelledKey, string>>;
  /** What each extra key does until the player maps it. */
  DefaultMapping?: Partial<Record<KeyName | NativeKey, KeyName>>;
  /** What a key can be mapped to. */
  MappingList?: KeyName[];
  MacorMappingList?: KeyName[];
  CanMappingKeys?: KeyName[];
  /** Replaces `MappingList` for single keys. */
  SpecialMapping?: Partial<Record<KeyName, KeyName[]>>;
  Special?: Record<keyof SpecialKeys, KeyName[]>;
  GamepadInputDispatch?: DeviceConfig['GamepadInputDispatch'];
  Theme?: string;
  Proxy?: DriverName;
  ConfigMethods?: ConfigMethod[];
  features?: ModelFeatures;
  Modes?: ModeEntry[];
}
