import { expect, test, vi } from 'vitest';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { makerConstants } from '../support/maker-constants.ts';
import { commanderProxy, getCommanderProxy, registerDriver } from './live-drivers.ts';

const device = (productId: number, path: string) => ({
  vendorId: makerConstants.usbVendorId,
  productId,
  path,
});

test('a driver lives from the first request to the end of its connection', () => {
  const v6 = vi.fn(() => ({ destroy: vi.fn() }));
  const z8MPro = vi.fn(() => ({ destroy: vi.fn() }));
  registerDriver('V6', v6);
  registerDriver('Z8MPro', z8MPro);

  const first = getCommanderProxy(device(4125, 'one'));
  expect(getCommanderProxy(device(4125, 'one'))).toBe(first);
  const second = getCommanderProxy(device(4125, 'two'));
  getCommanderProxy({ ...device(4158, '7'), deviceTypeId: 3, deviceTypeThemeId: 2 });
  expect(z8MPro).toHaveBeenCalledWith(makerConstants.usbVendorId, 4158, '7', 3, 2);
  getCommanderProxy(device(1, 'in no row'));
  expect(v6).toHaveBeenCalledTimes(3);

  deviceEventEmitter.emit('disconnected', 'one');
  deviceEventEmitter.emit('disconnected', 'one');
  expect(first?.destroy).toHaveBeenCalledOnce();
  expect(second?.destroy).not.toHaveBeenCalled();
  expect(getCommanderProxy(device(4125, 'one'))).not.toBe(first);

  deviceEventEmitter.emit('destroy');
  expect(second?.destroy).toHaveBeenCalledOnce();
  expect(commanderProxy.size).toBe(0);
});

test('a model without a driver is left alone', () => {
  expect(getCommanderProxy(device(4417, 'p6s'))).toBeUndefined();
  expect(getCommanderProxy({ ...device(4158, 'unknown type'), deviceTypeId: 99 })).toBeUndefined();
  expect(commanderProxy.size).toBe(0);
});
