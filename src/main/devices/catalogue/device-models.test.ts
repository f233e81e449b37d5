import { afterEach, expect, test, vi } from 'vitest';
import { makerConstants } from '../../support/maker-constants.ts';
import { appStore } from '#main/store/app-store.ts';
import { deviceModels } from './device-models.ts';
import { productIdsServedBy } from './mode-lookup.ts';

const vendorId = makerConstants.usbVendorId;
const { getConfig, getDfuPackage, getDfuPackageByUDiskProductName: packageForDrive } = deviceModels;

afterEach(() => vi.unstubAllEnvs());

test.each([
  [4158, {}, 'Z9Pro/Black', undefined],
  [4158, { deviceTypeId: 3 }, 'Z8MPro/Black', undefined],
  [4110, { deviceTypeId: 3, deviceTypeThemeId: null }, 'Z8MPro/Black', undefined],
  [4110, { deviceTypeId: '3', deviceTypeThemeId: '2' }, 'Z8MPro/SelvaQuorin', 'selvaquorin'],
  [4176, { deviceTypeId: 0, deviceTypeThemeId: 2 }, 'Z9Pro/Black', undefined],
  [4417, { deviceTypeId: 1 }, 'P6S/Black', undefined],
  [4417, { deviceTypeId: 99 }, 'P6S/White', undefined],
  [4125, {}, 'V6/White', undefined],
])('product %i with %o is %s', (productId, ids, AssetsFolder, Theme) => {
  const config = getConfig({ vendorId, productId, ...ids });
  expect(config).toMatchObject({ AssetsFolder });
  expect(config.Theme).toBe(Theme);
});

test('a device is unrecognized if no model has its USB ids, or if several have them and none has its type', () => {
  const unknown = { Cover: '', ProductName: 'Unrecognized', PackedFirmware: null };
  expect(getConfig({ vendorId, productId: 4125, deviceTypeId: 0 })).toEqual(unknown);
  expect(getConfig({ vendorId, productId: 4158, deviceTypeId: 99 })).toEqual(unknown);
  expect(getConfig({ vendorId: vendorId + 1, productId: 4125 })).toEqual(unknown);
});

test("a mode's features are merged into the model's", () => {
  expect(getConfig({ vendorId, productId: 2317 }).features).toEqual({
    ProfileRename: 'enabled',
    ProfileNameLength: 32,
    KeyboardAndMouse: 'disabled',
    MapToMoreKeys: 'disabled',
    Turbo: 'disabled',
    MappingTabs: ['Buttons'],
    HiddenMenus: ['/motion'],
  });
});

test.each([
  ['a V6 that arrives', 4125, undefined, true],
  ["a V6's configuration interface", 4125, 65520, true],
  ["a V6's other interface", 4125, 1, false],
  ['a dongle of the native library', 4158, 65520, false],
  ['a controller of the native library', 4417, undefined, false],
])('%s is configured in raw HID reports or not', (_, productId, usagePage, isSupported) => {
  expect(deviceModels.isSupportedDevice({ vendorId, productId, usagePage })).toBe(isSupported);
  expect(deviceModels.isSupportedGamepad({ vendorId, productId, usagePage })).toBe(false);
});

test.each([
  // product id, type of device, versions of controller and dongle; identifier, hasUpdate, mustUpdateFirst
  [4176, 2, '2.0.5', '', 'Z9ProQ418211', true, false],
  [4176, 1, '1.9.0', '', 'Z9ProQ418207', true, true],
  [4138, null, '1.2.3', '1.2.0', 'V6Dongle', true, false],
  [4138, null, '0.0.0', '1.2.0', 'V6Dongle', true, true],
  [4138, null, '0.0.0', '1.2.1', 'V6Dongle', false, false],
  [4125, null, '1.2.2', '', 'V6', true, false],
  [4286, null, '4040', '', 'Z9XS', true, false],
] as const)(
  'firmware for product %i, type %s, at %s and %s: %s',
  (productId, type, fwVersion, dongleVersion, Identifier, hasUpdate, mustUpdateFirst) => {
    const firmware = getDfuPackage({ vendorId, productId, type }, { fwVersion, dongleVersion });
    expect(firmware).toMatchObject({ Identifier, hasUpdate, mustUpdateFirst });
    // Without this text, the player would get an empty dialog.
    if (mustUpdateFirst) expect(firmware).toHaveProperty('TipsText');
  },
);

test('no firmware is offered if it is unclear which package fits', () => {
  const versions = { fwVersion: '1.0.0', dongleVersion: '' };
  expect(getDfuPackage({ vendorId, productId: 4176 }, versions)).toBeNull();
  expect(getDfuPackage({ vendorId, productId: 1 }, versions)).toBeNull();
});

test.each([
  ['AC632N_TRANS', 'M2DG', 'Z8M2Dongle', 'Quenra 2 Lite'],
  ['QX_V6_ADC_DEVICE', '', 'V6ADC', 'VORLANE 2'],
  ['AC695X_TRANS', 'P6S\0', 'P6S', 'QUENRA VISION'],
  ['AC695X_TRANS', 'PSDG', 'P6SDongle', 'P6S Dongle'],
  ['AC695X_TRANS', 'Z9XS\0', 'Z9XS', 'Z9XS'],
])('the drive %s %j takes %s', (name, versionId, Identifier, ProductName) => {
  expect(packageForDrive(name, versionId)).toMatchObject({ Identifier, ProductName });
});

test('an unknown drive takes nothing', () => {
  expect(packageForDrive('AC695X_TRANS', 'P6S')).toBeNull();
  expect(packageForDrive('AC695X_TRANS', 'Z9XS')).toBeNull();
  expect(packageForDrive('', '')).toBeNull();
});

test('the note from the start of an update decides between packages, and without one, the time zone', () => {
  const noteNeeds = (Type: string | number, UDiskVersionId = 'M2LT'): void =>
    appStore.dispatch('setLastUDiskUpdateInfo', { UdiskProductName: 'AC695X_TRANS', UDiskVersionId, Type });
  const timeZone = vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions');
  const typeAt = (zone: string): unknown => {
    timeZone.mockReturnValue({ timeZone: zone } as Intl.ResolvedDateTimeFormatOptions);
    return packageForDrive('AC695X_TRANS', 'M2LT')?.Type;
  };
  expect(typeAt('Asia/Shanghai')).toBe('Internal');
  expect(typeAt('Europe/Berlin')).toBe('International');
  noteNeeds('Internal');
  expect(typeAt('Europe/Berlin')).toBe('Internal');
  noteNeeds(2, 'P6S\0');
  expect(typeAt('Europe/Berlin'), 'noted for another kind').toBe('Internal');
  expect(packageForDrive('AC695X_TRANS', 'P6S\0')?.Path).toContain('RenaTovalis');
});

test("the user's own file replaces the package of the noted drive only", () => {
  const ManualPackagePath = 'C:\\new.ufw';
  const needs = { UdiskProductName: 'PX_SL4702_Blue', UDiskVersionId: '', Type: '', ManualPackagePath };
  appStore.dispatch('setLastUDiskUpdateInfo', needs);
  expect(packageForDrive('PX_SL4702_Blue', 'any')).toMatchObject({
    Identifier: 'H5SE',
    Path: ManualPackagePath,
    ManualPackagePath,
  });
  expect(packageForDrive('PX_SL4702', 'any')?.Path).toMatch(/^packages/);
});

test('callers get copies, which they can change without changing the catalogue', () => {
  const versions = { fwVersion: '', dongleVersion: '' };
  const device = { vendorId, productId: 4125 };
  const packages = () => [getDfuPackage(device, versions), packageForDrive('QX_V6_DEVICE', '')];
  const config = getConfig(device);
  const originals = structuredClone([config, ...packages()]);
  config.MappingList!.length = 0;
  for (const firmware of [config.PackedFirmware, ...packages()])
    Object.assign(firmware!, { Path: 'changed' });
  expect([getConfig(device), ...packages()]).toEqual(originals);
});

test.each([
  ['Key', undefined, 'QX_Key'],
  ['YQ', '695', 'YQ'],
  ['No_Key', 'AD160', 'AD160'],
  ['No_Key', 'JL703N', 'JL703N_No_Key'],
])('a drive of unknown model is probed: %s on %s', (keyType, chip, name) => {
  expect(deviceModels.getCommonPackageUfwPackage(keyType, chip)).toEqual({
    Version: '1.0.0',
    Path: `packages/${name}.ufw`,
  });
});

test('finds the product ids that the native library has to know: by cable, and of the dongle', () => {
  expect(productIdsServedBy(['Z9Pro', 'Z8MPro'], [0x103e])).toEqual([0x1050, 0x103e, 0x100e]);
  expect(productIdsServedBy(['Z8M2', 'P6S', 'Z9XS'])).toEqual([0x100f, 0x1141, 0x105a]);
});

test('valid offers of the server are noted with each model, if firmware updates are enabled', () => {
  const offered = (productId: number, type?: number): unknown[] => {
    const versions = { fwVersion: '', dongleVersion: '' };
    const { RemoteVersion, RemotePath } = getDfuPackage({ vendorId, productId, type }, versions)!;
    return [RemoteVersion, RemotePath];
  };
  const rows = [
    { Model: 'V6', PackedFirmware: { Version: '1.3.0', Path: 'packages/V6_130.ufw' } },
    { Model: 'Z9Pro', PackedFirmware: [{ Type: 2, Version: '2.1.0', Path: 'packages/Z9P (2.10).bin' }] },
    { Model: 'P6S', PackedFirmware: { Version: '2701', Path: 'packages/../../autostart.ufw' } },
    { Model: 'Z9XS', PackedFirmware: { Version: '<new>', Path: 'packages/Z9XS.ufw' } },
    'any text',
  ];
  deviceModels.updateRemotelyFirmwareConfig(rows);
  expect(offered(4125)).toEqual([undefined, undefined]);
  deviceModels.appConfig.enableFirmwareUpdate = true;
  deviceModels.updateRemotelyFirmwareConfig(rows);
  expect(offered(4125)).toEqual(['1.3.0', 'packages/V6_130.ufw']);
  expect(offered(4176, 2)).toEqual(['2.1.0', 'packages/Z9P (2.10).bin']);
  expect([offered(4176, 0), offered(4417, 0), offered(4286)].flat()).toEqual(Array(6).fill(undefined));
});
