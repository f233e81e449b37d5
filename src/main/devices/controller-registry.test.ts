import { expect, test } from 'vitest';
import { makerConstants } from '../support/maker-constants.ts';
import { controllerRegistry, uniqueIdOf } from './controller-registry.ts';

const v6 = (path: string) => ({ vendorId: makerConstants.usbVendorId, productId: 4125, path });

test.each([
  ['\\\\?\\hid#vid_7a1e&pid_101d&mi_02&col01#7&2f5a1b3c&0&0000#{4d1e55b2}', '2f5a1b3c'],
  ['\\\\?\\HID#VID_7A1E&PID_101D&MI_02&Col01#7&2f5a1b3c&0&0000#{4d1e55b2}', '2f5a1b3c'],
  ['col&aaaaa&bbbbbb&1234&0123456789abcdef&', 'bbbbbb'],
  ['\\\\?\\hid#vid_7a1e&pid_101d&mi_00#7&2f5a1b3c&0&0000#{4d1e55b2}', '2f5a1b3c'],
  ['/dev/hidraw0', undefined],
])('%s belongs to %s', (path, id) => expect(uniqueIdOf(path)).toBe(id));

test('a device has one record, from its first profile to its removal', () => {
  const device = v6('one');
  expect(controllerRegistry.getControllerByDeviceId('one')).toEqual({});
  expect(controllerRegistry.getController(device)).toMatchObject({ model: 'V6' });
  expect(controllerRegistry.getProfile(device, 1)).toBeNull();

  controllerRegistry.setProfile(device, 5, { ProfileName: 'shift' });
  controllerRegistry.setProfile(device, 'Light', { Light: {} });
  controllerRegistry.setProfile(v6('other'), 1, { ProfileName: 'of the other' });
  controllerRegistry.setProfileIndex(device, 3);
  controllerRegistry.setFwVersion(device, { fwVersion: '1.0.0', dongleVersion: '' });
  const record = controllerRegistry.getControllerByDeviceId('one');
  expect(record).toMatchObject({
    deviceName: 'VORLANE 2',
    deviceId: 'one',
    currentProfileIndex: 3,
    fwVersion: '1.0.0',
    dfuPackageInfo: { Version: '1.2.3', hasUpdate: true },
    profile1: {},
    profileShift: { ProfileName: 'shift' },
    profileLight: { Light: {} },
  });
  const unknown = { Cover: '', ProductName: 'Unrecognized', PackedFirmware: null };
  expect(controllerRegistry.initialConfig(device, unknown)).toBe(record);
  expect(record.currentProfileIndex).toBe(3);

  controllerRegistry.removeController('one');
  expect(controllerRegistry.getControllerByDeviceId('one')).toEqual({});
  expect(controllerRegistry.getControllerByDeviceId('other')).toMatchObject({ deviceId: 'other' });
});
