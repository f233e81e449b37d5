import { deepAssign, type PlainRecord } from '../plain-data.ts';
import type { ProfileSlot, Slot } from '../records/profile.ts';
import type { AppUpdateState } from '../records/reports.ts';
import { defineMutation, persisted } from './define-mutation.ts';
import {
  findDevice,
  profileKey,
  profileOf,
  putDevice,
  removeDeviceUpdate,
  removeLoadingDevice,
} from './devices.ts';
import { legacyMutations } from './legacy-mutations.ts';
import type {
  AppDomRect,
  AppState,
  DeviceUpdate,
  Language,
  LoadingDevice,
  UDiskUpdateInfo,
} from './state.ts';

/** All ways to change the state, by the names with which they are sent to the page. */
export const mutations = {
  // devices
  UPDATE_DEVICE_APPMODEL: defineMutation('setDevice', putDevice),
  REMOVE_DEVICEID_BY_ID_APPMODEL: defineMutation('removeDeviceById', (state, deviceId: string) => {
    if (String(state.CurrentDeviceId) === String(deviceId)) state.CurrentDeviceId = null;
    state.Devices = state.Devices.filter((device) => String(device.deviceId) !== String(deviceId));
    removeLoadingDevice(state, deviceId);
  }),
  CLEAR_DEVICES_APPMODEL: defineMutation(
    'clearDevice',
    (state, _: void) => void Object.assign(state, { Devices: [], LoadingDevices: [] }),
    persisted,
  ),
  ADD_LOADING_DEVICE: defineMutation('addLoadingDevice', (state, device: LoadingDevice) => {
    removeLoadingDevice(state, device.deviceId);
    state.LoadingDevices.push(device);
  }),
  REMOVE_LOADING_DEVICE: defineMutation('removeLoadingDevice', removeLoadingDevice),
  SET_CURRENT_DEVICEID_APPMODEL: defineMutation('setCurrentDeviceId', (state, deviceId: string) => {
    state.CurrentDeviceId = deviceId;
  }),
  SET_DEVICEID_PROFILEINDEX_APPMODEL: defineMutation(
    'setDeviceProfileIndex',
    (state, { deviceId, profileIndex }: { deviceId: string; profileIndex: ProfileSlot }) => {
      const device = findDevice(state, deviceId);
      const profile = profileOf(device, profileIndex);
      if (!device || !profile) return;
      device.currentProfileIndex = profileIndex;
      device.currentProfileName = profile.ProfileName as string | undefined;
    },
  ),
  SET_DEVICEID_PROFILE_APPMODEL: defineMutation(
    'setDeviceProfile',
    (
      state,
      { deviceId, profileIndex, profile }: { deviceId: string; profileIndex: Slot; profile: object },
    ) => {
      const device = findDevice(state, deviceId) as PlainRecord | undefined;
      if (device) device[profileKey(profileIndex)] = profile;
    },
  ),
  UPDATE_DEVICE_PROPERTIES: defineMutation(
    'updateDeviceProperties',
    (state, properties: { deviceId: string; [field: string]: unknown }) => {
      const device = findDevice(state, properties.deviceId);
      if (device) deepAssign(device as unknown as PlainRecord, properties);
    },
  ),
  UPDATE_PROFILE_PROPERTIES: defineMutation(
    'updateProfileProperties',
    (
      state,
      { deviceId, profileIndex, payload }: { deviceId: string; profileIndex: Slot; payload: PlainRecord },
    ) => {
      const device = findDevice(state, deviceId) as PlainRecord | undefined;
      if (device) deepAssign(device, { [profileKey(profileIndex)]: payload ?? {} });
    },
  ),
  RESET_ALL_APPMODEL: defineMutation(
    'resetAll',
    (
      state,
      { deviceId, profileNum, profile }: { deviceId: string; profileNum: Slot; profile: PlainRecord },
    ) => {
      const storedProfile = profileOf(findDevice(state, deviceId), profileNum);
      if (storedProfile) deepAssign(storedProfile, profile);
    },
  ),

  // the window and the program
  SET_FOCUSSTATUS_APPMODE: defineMutation(
    'setFocusStatus',
    (state, focused: boolean) => void (state.focused = focused),
  ),
  SET_MAXIMIZED: defineMutation(
    'setMaximized',
    (state, flag: boolean) => void (state.isMaximized = flag),
    persisted,
  ),
  SET_APPVERSION_APPMODE: defineMutation(
    'setAppVersion',
    (state, text: string) => void (state.appVersion = text),
    persisted,
  ),
  SET_SYSLANGUAGE_APPMODE: defineMutation(
    'setSysLanguage',
    (state, text: string) => void (state.systemLanguage = text),
    persisted,
  ),
  SET_LANGUAGE_APPMODE: defineMutation(
    'setLanguage',
    (state, language: Language) => void (state.language = language),
    persisted,
  ),
  SET_THEME_APPMODE: defineMutation(
    'setTheme',
    (state, theme: string) => void (state.currentTheme = theme),
    persisted,
  ),
  SET_PREVIEW_THEME_APPMODE: defineMutation('setPreviewTheme', (state, theme: string | undefined) => {
    state.previewTheme = theme || '';
  }),
  CLEAR_PREVIEW_THEME_APPMODE: defineMutation(
    'clearPreviewTheme',
    (state, _: void) => void (state.previewTheme = ''),
  ),
  SET_APP_UPDATE_STATE: defineMutation('setAppUpdateState', (state, update: Partial<AppUpdateState>) => {
    state.appUpdateState = { ...state.appUpdateState, ...update };
  }),
  SET_IS_MANUAL_UPDATING: defineMutation(
    'setIsManualUpdating',
    (state, flag: boolean) => void (state.isManualUpdating = flag),
    persisted,
  ),
  SET_DEVICE_UPDATE: defineMutation('setDeviceUpdate', (state, update: DeviceUpdate) => {
    removeDeviceUpdate(state, update.deviceId);
    state.deviceUpdates.push(update);
  }),
  REMOVE_DEVICE_UPDATE: defineMutation('removeDeviceUpdate', removeDeviceUpdate),
  SET_LASTUDISKUPDATEINFO: defineMutation(
    'setLastUDiskUpdateInfo',
    (
      state,
      {
        UdiskProductName,
        UDiskVersionId,
        Type,
        ManualPackagePath = '',
        underWay = [],
        missing = {},
      }: Pick<UDiskUpdateInfo, 'UdiskProductName' | 'UDiskVersionId' | 'Type'> & Partial<UDiskUpdateInfo>,
    ) => {
      const notesOnOtherDrives = state.lastUDiskUpdateInfo.filter(
        (note) => note.UdiskProductName !== UdiskProductName || note.UDiskVersionId !== UDiskVersionId,
      );
      const newNote = { UdiskProductName, UDiskVersionId, Type, ManualPackagePath, underWay, missing };
      state.lastUDiskUpdateInfo = [...notesOnOtherDrives, newNote];
    },
    persisted,
  ),

  // what the pages remember
  SET_TEST_MODE: defineMutation('setTestMode', (state, flag: boolean) => void (state.isTestMode = flag)),
  SET_BUTTON_TEST_RAW_KEY_MODE: defineMutation('setButtonTestRawKeyMode', (state, flag: boolean) => {
    state.buttonTestRawKeyMode = flag;
  }),
  SET_GAMEPAD_MODE: defineMutation(
    'setGamepadMode',
    (state, flag: boolean) => void (state.isGamepadMode = flag),
  ),
  SET_EDITING: defineMutation('setEditing', (state, flag: boolean) => void (state.editing = flag)),
  SET_PAGETITLE: defineMutation('setPageTitle', (state, title: string) => void (state.pageTitle = title)),
  SET_APPDOMRECT: defineMutation('setAppDomRect', (state, rect: Required<AppDomRect>) => {
    const { width, height, toolBarHeight, bottomBarHeight, bottomBarTop } = rect;
    state.appDomRect = { width, height, toolBarHeight, bottomBarHeight, bottomBarTop };
  }),
  SET_CUSTOMIZE_COLORS: defineMutation(
    'setCustomizeColors',
    (state, colours: string[]) => void (state.customizeColors = colours),
    persisted,
  ),
  SET_TRYGRIPMOTOR: defineMutation(
    'setTryGripMotor',
    (state, flag: boolean) => void (state.tryGripMotor = flag),
    persisted,
  ),
  ADD_CONNECTED_PRODUCT_TYPES: defineMutation(
    'addConnectedProductTypes',
    (state, types: string[]) => {
      if (!Array.isArray(types)) return;
      state.connectedProductTypes = [...new Set([...(state.connectedProductTypes ?? []), ...types])];
    },
    persisted,
  ),
  ADD_CONNECTED_PRODUCT_ASSETS_FOLDERS: defineMutation(
    'addConnectedProductAssetsFolders',
    (state, entries: { productType: string; AssetsFolder: string }[]) => {
      if (!Array.isArray(entries)) return;
      state.connectedProductAssetsFolders ??= {};
      for (const { productType, AssetsFolder } of entries)
        if (productType && AssetsFolder) state.connectedProductAssetsFolders[productType] = AssetsFolder;
    },
    persisted,
  ),

  ...legacyMutations,
} as const;

type Mutations = typeof mutations;
export type MutationName = keyof Mutations;
export type MutationPayload<Name extends MutationName> = Parameters<Mutations[Name]['apply']>[1];
export type ActionName = NonNullable<Mutations[MutationName]['action']>;
type MutationOf<Action extends ActionName> = {
  [Name in MutationName]: Mutations[Name]['action'] extends Action ? Name : never;
}[MutationName];
type ActionPayload<Action extends ActionName> = MutationPayload<MutationOf<Action>>;

/** The arguments that follow an action's name in a call: its payload, or nothing if the action has none. */
export type ActionArguments<Action extends ActionName> = [ActionPayload<Action>] extends [void]
  ? []
  : [payload: ActionPayload<Action>];

/** A change of the state, as the main side sends it to the page. */
export interface AnyMutation {
  mutation: string;
  payload?: unknown;
}

/** The request for a change, as the page sends it to the main side. */
export interface AnyDispatch {
  action: string;
  payload?: unknown;
}

const mutationByAction = new Map<string | undefined, MutationName>(
  Object.entries(mutations).map(([name, { action }]) => [action, name as MutationName]),
);
// Mutations without an action can't be requested.
mutationByAction.delete(undefined);

/** The mutation that an action causes. Undefined if the action is unknown. */
export function mutationFor({ action, payload }: AnyDispatch): AnyMutation | undefined {
  const mutation = mutationByAction.get(action);
  return mutation && { mutation, payload };
}

/** Changes the state in place. The main side uses this for its state, and the page for its replica. */
export function applyMutation(state: AppState, { mutation, payload }: AnyMutation): void {
  const { apply } = mutations[mutation as MutationName];
  (apply as (state: AppState, payload: unknown) => void)(state, payload);
}

/** The mutations after which the state file has to be written. */
export const persistedMutations = Object.keys(mutations).filter(
  (name) => mutations[name as MutationName].persisted,
);
