import type { KeyName } from '#common/key-names.ts';
import type { DeviceConfig, FirmwarePackage, SpecialKeys } from '#common/records/device.ts';
import type { ModelFeatures } from '#common/records/features.ts';

/** The drivers. Each is named after the model that it was written for, and can serve similar models, too. */
export type DriverName =
  'V6' | 'Z9Pro' | 'Z8MPro' | 'Z9Lite' | 'Z8M2' | 'P6S' | 'Z9XS' | 'Z9CE' | 'H5ProCE' | 'W4_8K';

type StickDirection = 'Up' | 'Down' | 'Left' | 'Right' | `${'Up' | 'Down'}${'Left' | 'Right'}`;

/** The native library's own names for some keys. */
type NativeKey = `Inner${'L' | 'R'}Stick${StickDirection}` | `T${1 | 2 | 3}` | `C${1 | 2 | 3 | 4}`;

type LabelledKey = KeyName | NativeKey | 'Keyboard';

/** How a controller or receiver identifies itself while it's a drive. */
interface DriveNames {
  UdiskProductName?: string;
  /** Undefined if the drive can have any version id. */
  UDiskVersionId?: string;
}

/** How an edition of a model connects: by cable, or through a receiver. */
export interface ModeEntry extends DriveNames {
  Mode: DeviceConfig['mode'];
  /** The folder of the edition's pictures: the model and the edition, such as `V6/White`. */
  AssetsFolder: string;
  /** The colour theme of the pages, if the edition has its own. */
  Theme?: string;
  /** The USB vendor id and product id that the device has in this mode. */
  ConfigModeVid: number;
  ConfigModePid: number;
  /** The usage page of the HID interface for settings: one of `usagePages`. */
  UsagePage: number;
  /** The usage page of the HID interface that games use: one of `usagePages`. */
  GamepadUsagePage: number;
  /** These two ids tell apart models and editions that share a product id. The native library reports them. */
  DeviceTypeId?: number;
  DeviceTypeThemeId?: number;
  /** True if the native library configures the controller, whatever `UsagePage` says. */
  HandleByDll?: boolean;
  /** The firmware of the receiver, or of an edition that needs its own. Replaces the model's firmware. */
  PackedFirmware?: FirmwarePackage;
  Cover?: string;
  /** Features that differ from the model's. */
  features?: ModelFeatures;
}

/** A mode command: it switches a device into the mode in which it can be configured. */
export interface ConfigMethod {
  Type: 'xinput' | 'hid';
  /** USB vendor id and product id of the devices that need the command. */
  Vid: number;
  Pid: number;
  /** The bytes of the report to send. */
  Command: number[];
}

/** A model of controllers. An entry without modes is a device that this program only flashes, such as a receiver. */
export interface ModelEntry extends DriveNames {
  Model: string;
  /** The name that players see, or the key of a text with that name. */
  ProductName: string;
  /** Selects the model's rows in the tables of the pages. */
  ProductType: string;
  /** The file name of the model's picture. */
  Cover: string;
  ManualLink?: string;
  /** The firmware that comes with the program. Of several packages, a device gets the one with its own `Type`. */
  PackedFirmware: FirmwarePackage | FirmwarePackage[];
  /** True if the PC's time zone tells which of several packages a drive needs. Only used if nothing else tells that. */
  PackageByTimeZone?: boolean;
  /** True if the controller may not answer after an update until the native library is loaded again. */
  CanBeMuteAfterUpdate?: boolean;
  /** What the pages call each key. */
  Mapping?: Partial<Record<LabelledKey, string>>;
  /** What each extra key does until the player maps it. */
  DefaultMapping?: Partial<Record<KeyName | NativeKey, KeyName>>;
  /** What a key can be mapped to. */
  MappingList?: KeyName[];
  /** The keys that a macro can press. If it's missing, `MappingList` is used. */
  MacorMappingList?: KeyName[];
  CanMappingKeys?: KeyName[];
  /** What single keys can be mapped to, in place of `MappingList`. */
  SpecialMapping?: Partial<Record<KeyName, KeyName[]>>;
  /** The keys by which players operate this program. */
  Special?: Record<keyof SpecialKeys, KeyName[]>;
  GamepadInputDispatch?: DeviceConfig['GamepadInputDispatch'];
  Theme?: string;
  /** The driver that serves the model. Entries without modes have none. */
  Proxy?: DriverName;
  ConfigMethods?: ConfigMethod[];
  /** The features that differ from the pages' defaults. */
  features?: ModelFeatures;
  Modes?: ModeEntry[];
}
