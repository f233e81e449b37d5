import type { DeviceConfig, FirmwarePackage } from '#common/records/device.ts';
import { hasUpdate as isOlder } from '#common/versions.ts';
import { makerConstants } from '../../support/maker-constants.ts';
import { getCommonPackageUfwPackage, getDfuPackageByUDiskProductName } from './drive-packages.ts';
import { findMode, findModes, type DeviceIds, type TypeId } from './mode-lookup.ts';
import { modelTable } from './model-table.ts';
import { copyOf, type DeepReadonly } from './read-only.ts';
import { addRemoteVersions } from './remote-firmware.ts';
import { mustUpdatePrompt, usagePages } from './shared.ts';
import type { ConfigMethod } from './types.ts';

/** What `getConfig` returns for a device that isn't in the catalogue. */
export interface UnrecognizedDevice extends Partial<Omit<DeviceConfig, 'PackedFirmware'>> {
  Cover: string;
  ProductName: string;
  PackedFirmware: null;
}

interface UsbDevice {
  vendorId: number;
  productId: number;
  /** The number that tells what an HID interface is for. Undefined for a whole USB device. */
  usagePage?: number;
}

/**
 * True for a controller that the program configures itself, without the native library. Of the controller's HID
 * interfaces, only the one that takes the settings counts.
 */
function isSupportedDevice({ usagePage, ...device }: UsbDevice): boolean {
  return findModes(device).some(({ mode }) => {
    if (mode.HandleByDll || mode.UsagePage === usagePages.nativeLibrary) return false;
    const isUsagePageKnown = !!usagePage && !!mode.UsagePage;
    return !isUsagePageKnown || usagePage === mode.UsagePage;
  });
}

/**
 * True for the HID interface that games use, if the controller has another one for its settings. So far, the catalogue
 * names no such interface, so this is always false.
 */
const isSupportedGamepad = ({ usagePage, ...device }: UsbDevice): boolean =>
  findModes(device).some(
    ({ mode }) => mode.GamepadUsagePage !== usagePages.nativeLibrary && mode.GamepadUsagePage === usagePage,
  );

/**
 * What the catalogue says about a device's model. The mode (by cable, or through a receiver) can replace some fields. If
 * the catalogue lacks the device, only a few fields are set.
 */
function getConfig(device: DeviceIds): DeviceConfig | UnrecognizedDevice {
  const match = findMode(device);
  if (!match) return { Cover: '', ProductName: 'Unrecognized', PackedFirmware: null };
  const { entry, mode } = match;
  const hasFeatures = entry.features || mode.features;
  // The page reads all fields by these names, so the misspelt ones can't be corrected.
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
    features: hasFeatures ? { ...entry.features, ...mode.features } : undefined,
  });
}

interface TypedDevice extends DeviceIds {
  /** The `Type` of the firmware package that the device needs, if its model has several. */
  type?: TypeId;
}

/** The firmware package for a device of this type. Undefined if it's unclear which one fits. */
function choosePackage(
  packages: readonly DeepReadonly<FirmwarePackage>[],
  type: TypeId,
): DeepReadonly<FirmwarePackage> | undefined {
  if (packages.length <= 1) return packages[0];
  const isTypeUnknown = type === undefined || type === null;
  if (isTypeUnknown) return undefined;
  // A type that the catalogue lacks belongs to a new edition, which gets the first package.
  return packages.find(({ Type }) => Type === type) ?? packages[0];
}

interface InstalledVersions {
  fwVersion: string;
  dongleVersion: string;
  deviceTypeId?: TypeId;
}

/** The minimum version for packages that name none. A controller that reports 0.0.0 must be updated first. */
const DEFAULT_MINIMUM_VERSION = '0.0.1';

/**
 * The firmware package that came with the program for a device, and whether it's an update. For a wireless controller,
 * that can be the package of its receiver. Null if there is no package, or if it's unclear which one fits.
 */
function getDfuPackage(
  { vendorId, productId, type: packageType }: TypedDevice,
  { fwVersion: controllerVersion, dongleVersion: receiverVersion, deviceTypeId }: InstalledVersions,
): FirmwarePackage | null {
  const match = findMode({ vendorId, productId, deviceTypeId });
  if (!match) return null;
  const { entry, mode } = match;
  const packages = [mode.PackedFirmware ?? entry.PackedFirmware].flat();
  const firmware = choosePackage(packages, packageType);
  if (!firmware) return null;
  // In the catalogue, a package that a wireless mode has of its own is always for the receiver.
  const isForReceiver = mode.Mode === 'Wireless' && mode.PackedFirmware !== undefined;
  const installedVersion = isForReceiver ? receiverVersion : controllerVersion;
  const hasUpdate = isOlder(installedVersion, firmware.Version);
  // The minimum version is always the controller's, even if the package is for the receiver.
  const isBelowMinimum = isOlder(controllerVersion, firmware.MinimumVersion ?? DEFAULT_MINIMUM_VERSION);
  // True if the controller can only be configured after this update.
  const mustUpdateFirst = hasUpdate && isBelowMinimum;
  return copyOf<FirmwarePackage>({
    // The default prompt comes first, so that a package can replace it by its own.
    ...(mustUpdateFirst && mustUpdatePrompt),
    ...firmware,
    isForReceiver,
    hasUpdate,
    mustUpdateFirst,
  });
}

/** The commands that switch controllers into the mode in which they can be configured, for all models. */
const getAllMethods = (): ConfigMethod[] =>
  modelTable.flatMap(({ ConfigMethods = [] }) => copyOf<ConfigMethod[]>(ConfigMethods));

/** Whether the program may look for updates on the maker's server, and the server's address. */
const appConfig = {
  enableAppUpdate: false,
  enableFirmwareUpdate: false,
  ossEndpoint: makerConstants.firmwareHost,
};

/** Finds the model and the firmware of a device in the catalogue. */
export const deviceModels = {
  appConfig,
  isSupportedDevice,
  isSupportedGamepad,
  getConfig,
  devices: modelTable,
  getDfuPackage,
  getDfuPackageByUDiskProductName,
  getCommonPackageUfwPackage,
  /**
   * Notes which firmware the maker's server offers, if firmware updates are enabled. `rows` is the server's list of
   * models.
   */
  updateRemotelyFirmwareConfig(rows: readonly unknown[]): void {
    if (appConfig.enableFirmwareUpdate) addRemoteVersions(rows);
  },
  getAllMethods,
  getAllXinputMethods: () => getAllMethods().filter(({ Type }) => Type === 'xinput'),
  getAllHidMethods: () => getAllMethods().filter(({ Type }) => Type === 'hid'),
};
