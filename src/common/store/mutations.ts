import { deepAssign, type PlainObject } from '../plain-data.ts';
import type { ProfileSlot, Slot } from '../records/profile.ts';
import type { AppUpdateState } from '../records/reports.ts';
import { defineMutation, persisted } from './define-mutation.ts';
import {
  findDevice,
  profileFieldName,
  profileInSlot,
  addOrReplaceDevice,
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

/** All mutations of the state, by the names with which the main side sends them to the page. */
export const mutations = {
  UPDATE_DEVICE_APPMODEL: defineMutation('setDevice', addOrReplaceDevice),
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
      const profile = profileInSlot(device, profileIndex);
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
      const device = findDevice(state, deviceId) as PlainObject | undefined;
      if (device) device[profileFieldName(profileIndex)] = profile;
    },
  ),
  UPDATE_DEVICE_PROPERTIES: defineMutation(
    'updateDeviceProperties',
    (state, properties: { deviceId: string; [field: string]: unknown }) => {
      const device = findDevice(state, properties.deviceId);
      if (device) deepAssign(device as unknown as PlainObject, properties);
    },
  ),
  UPDATE_PROFILE_PROPERTIES: defineMutation(
    'updateProfileProperties',
    (
      state,
      { deviceId, profileIndex, payload }: { deviceId: string; profileIndex: Slot; payload: PlainObject },
    ) => {
      const device = findDevice(state, deviceId) as PlainObject | undefined;
      if (device) deepAssign(device, { [profileFieldName(profileIndex)]: payload ?? {} });
    },
  ),
  RESET_ALL_APPMODEL: defineMutation(
    'resetAll',
    (
      state,
      { deviceId, profileNum, profile }: { deviceId: string; profileNum: Slot; profile: PlainObject },
    ) => {
      const storedProfile = profileInSlot(findDevice(state, deviceId), profileNum);
      if (storedProfile) deepAssign(storedProfile, profile);
    },
  ),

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
      // The new note replaces the older one on the same kind of drive, and becomes the last in the list.
      const notesOnOtherDrives = state.lastUDiskUpdateInfo.filter(
        (note) => note.UdiskProductName !== UdiskProductName || note.UDiskVersionId !== UDiskVersionId,
      );
      const newNote = { UdiskProductName, UDiskVersionId, Type, ManualPackagePath, underWay, missing };
      state.lastUDiskUpdateInfo = [...notesOnOtherDrives, newNote];
    },
    persisted,
  ),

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

export type ActionArguments<Action extends ActionName> = [ActionPayload<Action>] extends [void]
  ? []
  : [payload: ActionPayload<Action>];

/** A mutation that the main side has applied to the state. It's sent to the page, which applies it to the replica. */
export interface MutationMessage {
  mutation: string;
  payload?: unknown;
}

/** A mutation that the page requests from the main side. */
export interface ActionRequest {
  action: string;
  payload?: unknown;
}

const mutationByAction = new Map<string, MutationName>();
for (const [name, { action }] of Object.entries(mutations))
  if (action !== undefined) mutationByAction.set(action, name as MutationName);

/** Returns the mutation that an action stands for. Undefined if there is no such action. */
export function mutationFor({ action, payload }: ActionRequest): MutationMessage | undefined {
  const mutation = mutationByAction.get(action);
  return mutation && { mutation, payload };
}

export function applyMutation(state: AppState, { mutation, payload }: MutationMessage): void {
  const { apply } = mutations[mutation as MutationName];
  (apply as (state: AppState, payload: unknown) => void)(state, payload);
}

export const persistedMutations = Object.keys(mutations).filter(
  (name) => mutations[name as MutationName].persisted,
);
