import type { DeviceConfig, FirmwarePackage } from '#common/records/device.ts';
import { hasUpdate } from '#common/versions.ts';
import { settings } from '../../support/settings.ts';
import { getCommonPackageUfwPackage, getDfuPackageByUDiskProductName } from './drive-packages.ts';
import { findMode, modesOf, type DeviceIds, type TypeId } from './mode-lookup.ts';
import { modelTable } from './model-table.ts';
import { copyOf, type DeepReadonly } from './read-only.ts';
import { noteRemoteFirmware } from './remote-firmware.ts';
import { mustUpdateFirst } from './shared.ts';
import type { ConfigMethod } from './types.ts';

/** The configuration of a device that isn't in the catalogue. */
export interface UnrecognizedDevice extends Partial<Omit<DeviceConfig, 'PackedFirmware'>> {
  Cover: string;
  ProductName: string;
  PackedFirmware: null;
}

interface HidInterface {
  vendorId: number;
  productId: number;
  /** Undefined for a whole USB device. */
  usagePage?: number;
}

/** Stands in the catalogue for interfaces that only the native library uses. */
const NATIVE_USAGE_PAGE = 0xffff;

/** True for an interface, or a USB device, through which this program configures a controller in raw HID reports. */
const isSupportedDevice = ({ usagePage, ...device }: HidInterface): boolean =>
  modesOf(device).some(
    ({ mode }) =>
      !mode.HandleByDll &&
      mode.UsagePage !== NATIVE_USAGE_PAGE &&
      (!usagePage || !mode.UsagePage || usagePage === mode.UsagePage),
  );

/** True for the interface that a controller has for games. */
const isSupportedGamepad = ({ usagePage, ...device }: HidInterface): boolean =>
  modesOf(device).some(
    ({ mode }) => mode.GamepadUsagePage !== NATIVE_USAGE_PAGE && mode.GamepadUsagePage === usagePage,
  );

/** The configuration of a device: the fields of its model, some of them replaced by those of its mode. */
function getConfig(device: DeviceIds): DeviceConfig | UnrecognizedDevice {
  const match = findMode(device);
  if (!match) return { Cover: '', ProductName: 'Unrecognized', PackedFirmware: null };
  const { entry, mode } = match;
  return copyOf<DeviceConfig>({
    deviceName: entry.ProductName,
    cover: entry.Cover,
    productType: entry.ProductType,
    model: entry.Model,
    mode: mode.Mode,
    AssetsFolder: mode.AssetsFolder,
    PackedFirmware: mode.PackedFirmware ?? entry.PackedFirmware,
    Theme: mode.Theme ?? entry.Theme,
    Mapping: entry.Mapping,
    DefaultMapping: entry.DefaultMapping,
    MappingList: entry.MappingList,
    MacorMappingList: entry.MacorMappingList,
    CanMappingKeys: entry.CanMappingKeys,
    SpecialMapping: entry.SpecialMapping,
    Special: entry.Special,
    GamepadInputDispatch: entry.GamepadInputDispatch,
    ManualLink: entry.ManualLink,
    UDiskVersionId: entry.UDiskVersionId,
    UdiskProductName: entry.UdiskProductName,
    features: (entry.features || mode.features) && { ...entry.features, ...mode.features },
  });
}

type TypedDevice = DeviceIds & { type?: TypeId };

/** The package for this type of device. If there are several and the type is unknown, none is safe to offer. */
function choosePackage(
  packages: readonly DeepReadonly<FirmwarePackage>[],
  type: TypeId,
): DeepReadonly<FirmwarePackage> | undefined {
  if (packages.length > 1 && (type === undefined || type === null)) return undefined;
  return packages.find(({ Type }) => Type === type) ?? packages[0];
}

/**
 * The packed firmware for a device, and whether it is an update. Null if there is none, or if the choice is unclear.
 */
function getDfuPackage(
  { vendorId, productId, type }: TypedDevice,
  versions: { fwVersion: string; dongleVersion: string; deviceTypeId?: TypeId },
): FirmwarePackage | null {
  const { fwVersion, dongleVersion, deviceTypeId } = versions;
  const match = findMode({ vendorId, productId, deviceTypeId });
  if (!match) return null;
  const { entry, mode } = match;
  const firmware = choosePackage([mode.PackedFirmware ?? entry.PackedFirmware].flat(), type);
  if (!firmware) return null;
  const isForReceiver = mode.Mode === 'Wireless' && mode.PackedFirmware !== undefined;
  const isOutdated = hasUpdate(isForReceiver ? dongleVersion : fwVersion, firmware.Version);
  const isTooOld = isOutdated && hasUpdate(fwVersion, firmware.MinimumVersion ?? '0.0.1');
  return copyOf<FirmwarePackage>({
    // Packages without a minimum version have no text for the player, but need one for a controller at 0.0.0.
    ...(isTooOld && mustUpdateFirst),
    ...firmware,
    isForReceiver,
    hasUpdate: isOutdated,
    mustUpdateFirst: isTooOld,
  });
}

const getAllMethods = (): ConfigMethod[] =>
  modelTable.flatMap(({ ConfigMethods = [] }) => copyOf<ConfigMethod[]>(ConfigMethods));

const appConfig = {
  enableAppUpdate: false,
  enableFirmwareUpdate: false,
  ossEndpoint: settings.firmwareHost,
};

/** Looks up models, their devices and their firmware in the catalogue. */
export const deviceModels = {
  appConfig,
  isSupportedDevice,
  isSupportedGamepad,
  getConfig,
  devices: modelTable,
  getDfuPackage,
  getDfuPackageByUDiskProductName,
  getCommonPackageUfwPackage,
  /** Notes newer packages that the maker's server offers, if the program may ask for them. */
  updateRemotelyFirmwareConfig(rows: readonly unknown[]): void {
    if (appConfig.enableFirmwareUpdate) noteRemoteFirmware(rows);
  },
  getAllMethods,
  getAllXinputMethods: () => getAllMethods().filter(({ Type }) => Type === 'xinput'),
  getAllHidMethods: () => getAllMethods().filter(({ Type }) => Type === 'hid'),
};
