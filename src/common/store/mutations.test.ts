import { beforeEach, describe, expect, it } from 'vitest';
import type { PlainObject } from '../plain-data.ts';
import type { DeviceRecord } from '../records/device.ts';
import { getters } from './getters.ts';
import { applyMutation, type MutationName } from './mutations.ts';
import { defaultState, type AppState } from './state.ts';

let state: AppState;

const commit = (mutation: MutationName, payload?: unknown): void =>
  applyMutation(state, { mutation, payload });
const deviceRecord = (deviceId: unknown, fields: object = {}): DeviceRecord =>
  ({ deviceId, ...fields }) as DeviceRecord;
const firstDevice = (): PlainObject => state.Devices[0] as unknown as PlainObject;

beforeEach(() => {
  state = defaultState().AppModel;
  commit(
    'UPDATE_DEVICE_APPMODEL',
    deviceRecord('7', { currentProfileIndex: 1, profile1: { ProfileName: 'One' } }),
  );
  commit('UPDATE_DEVICE_APPMODEL', deviceRecord('8'));
  commit('SET_CURRENT_DEVICEID_APPMODEL', '7');
});

describe('devices', () => {
  it('finds them by their id as text, and keeps their order', () => {
    commit('UPDATE_DEVICE_APPMODEL', deviceRecord(7, { fwVersion: '2' }));
    expect(state.Devices).toEqual([{ deviceId: 7, fwVersion: '2' }, { deviceId: '8' }]);
    commit('REMOVE_DEVICEID_BY_ID_APPMODEL', 7);
    expect(state.Devices).toEqual([{ deviceId: '8' }]);
    expect(state.CurrentDeviceId).toBeNull();
    expect(getters.getCurrentDevice(state)).toBeUndefined();
    expect(getters.getCurrentProfile(state)).toBe(-1);
  });

  it('merges objects member by member, replaces lists, and clears nothing with null', () => {
    Object.assign(firstDevice(), {
      state: { batteryLevel: 3, chargeState: 1 },
      Special: 'text',
      MappingList: ['L1'],
    });
    commit('UPDATE_DEVICE_PROPERTIES', {
      deviceId: '7',
      state: { batteryLevel: 4 },
      Special: { SelectBtn: ['CRO'] },
      MappingList: ['L2', 'L3'],
      fwVersion: null,
      currentProfileIndex: null,
    });
    expect(firstDevice()).toMatchObject({
      state: { batteryLevel: 4, chargeState: 1 },
      Special: { SelectBtn: ['CRO'] },
      MappingList: ['L2', 'L3'],
      fwVersion: {},
      currentProfileIndex: 1,
    });
  });

  it('creates a slot for an update, but neither switches to nor resets an absent one', () => {
    commit('SET_DEVICEID_PROFILEINDEX_APPMODEL', { deviceId: '7', profileIndex: 'Shift' });
    commit('RESET_ALL_APPMODEL', { deviceId: '7', profileNum: 'Shift', profile: { ProfileName: 'Reset' } });
    expect(firstDevice()).toMatchObject({ currentProfileIndex: 1 });
    expect(firstDevice()).not.toHaveProperty('profileShift');

    const payload = { ProfileName: 'Layer' };
    commit('UPDATE_PROFILE_PROPERTIES', { deviceId: '7', profileIndex: 'Shift', payload });
    commit('UPDATE_PROFILE_PROPERTIES', { deviceId: '7', profileIndex: 'Shift', payload: undefined });
    commit('SET_DEVICEID_PROFILEINDEX_APPMODEL', { deviceId: '7', profileIndex: 'Shift' });
    expect(getters.getCurrentProfile(state)).toEqual(payload);
    expect(getters.getCurrentProfileName(state)).toBe('Layer');
  });
});

it('remembers each product type once', () => {
  commit('ADD_CONNECTED_PRODUCT_TYPES', ['Z9CE', 'Z9CE', 'V6']);
  commit('ADD_CONNECTED_PRODUCT_TYPES', 'V7');
  commit('ADD_CONNECTED_PRODUCT_ASSETS_FOLDERS', [
    { productType: 'V6', AssetsFolder: 'V6/Black' },
    { productType: 'V6', AssetsFolder: 'V6/White' },
    { productType: 'Z9CE' },
  ]);
  expect(state.connectedProductTypes).toEqual(['Z9CE', 'V6']);
  expect(state.connectedProductAssetsFolders).toEqual({ V6: 'V6/White' });
});

describe('the older profile form', () => {
  const rgb = (R: number) => ({ RGB0: { R, G: 0, B: 0 } });

  const names =
    'SET_ANIMATIONS SET_ANIMATION_INFO SET_BASICLIGHT SET_FRAMEINFO REORDER_FRAME SET_ANIMATION_INDEX ' +
    'SET_MAPPING CLEAR_DEVICEID_PROFILE_APPMODEL MAPPING_KEY_APPMODE SET_TRIGGER SET_STICK SET_MOTION ' +
    'SET_MOTORS SET_AUDIO SET_DPAD SET_EXTENDDATA';

  it.each(names.split(' ') as MutationName[])('%s leaves a profile without its section alone', (name) => {
    const before = structuredClone(state);
    const sections = { Frames: [rgb(1)], rgb: rgb(1).RGB0, Light: {}, config: {}, profile: {} };
    commit(name, {
      ...sections,
      deviceId: '7',
      profileIndex: 1,
      animationIndex: 0,
      oldIndex: 0,
      newIndex: 3,
    });
    expect(state).toEqual(before);
  });

  it('moves the colours of a light frame past the ones between', () => {
    const frames = { Frame0: rgb(0), Frame1: rgb(1), Frame2: rgb(2), Frame3: rgb(3) };
    Object.assign(state.Devices[0]!.profile1!, { Light: { Animation1: frames } });
    const order = () => Object.values(frames).map(({ RGB0 }) => RGB0.R);
    commit('REORDER_FRAME', { animationIndex: 1, oldIndex: 0, newIndex: 2 });
    expect(order()).toEqual([1, 2, 0, 3]);
    commit('REORDER_FRAME', { animationIndex: 1, oldIndex: 3, newIndex: 1 });
    expect(order()).toEqual([1, 3, 2, 0]);
  });

  it('offers a newer remote firmware package', () => {
    const dfuPackageInfo = { Version: '1.2.0', Path: 'local' };
    Object.assign(firstDevice(), { model: 'V6', fwVersion: '1.9.9', dfuPackageInfo });
    const rows = [{ Model: 'V6', PackedFirmware: { Version: '1.10.0', Path: 'remote' } }];
    commit('UPDATE_FIRMWARE_PACKAGE', rows);
    expect(dfuPackageInfo).toMatchObject({
      Version: '1.10.0',
      Path: 'remote',
      LocalPath: 'local',
      hasUpdate: true,
    });
  });
});
