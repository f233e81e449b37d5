import { deepAssign, type PlainRecord } from '../plain-data.ts';
import type { ProfileSlot, Slot } from '../records/profile.ts';
import type { AppUpdateState } from '../records/reports.ts';
import { endLoading, endUpdate, findDevice, profileKey, profileOf, putDevice } from './devices.ts';
import { legacyMutations } from './legacy-mutations.ts';
import { persisted, row } from './mutation-row.ts';
import type {
  AppDomRect,
  AppState,
  DeviceUpdate,
  Language,
  LoadingDevice,
  UDiskUpdateInfo,
} from './state.ts';

export const mutations = {
  // devices
  UPDATE_DEVICE_APPMODEL: row('setDevice', putDevice),
  REMOVE_DEVICEID_BY_ID_APPMODEL: row('removeDeviceById', (state, deviceId: string) => {
    if (String(state.CurrentDeviceId) === String(deviceId)) state.CurrentDeviceId = null;
    state.Devices = state.Devices.filter((device) => String(device.deviceId) !== String(deviceId));
    endLoading(state, deviceId);
  }),
  CLEAR_DEVICES_APPMODEL: row(
    'clearDevice',
    (state, _: void) => void Object.assign(state, { Devices: [], LoadingDevices: [] }),
    persisted,
  ),
  ADD_LOADING_DEVICE: row('addLoadingDevice', (state, device: LoadingDevice) => {
    endLoading(state, device.deviceId);
    state.LoadingDevices.push(device);
  }),
  REMOVE_LOADING_DEVICE: row('removeLoadingDevice', endLoading),
  SET_CURRENT_DEVICEID_APPMODEL: row('setCurrentDeviceId', (state, deviceId: string) => {
    state.CurrentDeviceId = deviceId;
  }),
  SET_DEVICEID_PROFILEINDEX_APPMODEL: row(
    'setDeviceProfileIndex',
    (state, { deviceId, profileIndex }: { deviceId: string; profileIndex: ProfileSlot }) => {
      const device = findDevice(state, deviceId);
      const profile = profileOf(device, profileIndex);
      if (!device || !profile) return;
      device.currentProfileIndex = profileIndex;
      device.currentProfileName = profile.ProfileName as string | undefined;
    },
  ),
  SET_DEVICEID_PROFILE_APPMODEL: row(
    'setDeviceProfile',
    (
      state,
      { deviceId, profileIndex, profile }: { deviceId: string; profileIndex: Slot; profile: object },
    ) => {
      const device = findDevice(state, deviceId) as PlainRecord | undefined;
      if (device) device[profileKey(profileIndex)] = profile;
    },
  ),
  UPDATE_DEVICE_PROPERTIES: row(
    'updateDeviceProperties',
    (state, properties: { deviceId: string; [field: string]: unknown }) => {
      const device = findDevice(state, properties.deviceId);
      if (device) deepAssign(device as unknown as PlainRecord, properties);
    },
  ),
  UPDATE_PROFILE_PROPERTIES: row(
    'updateProfileProperties',
    (
      state,
      { deviceId, profileIndex, payload }: { deviceId: string; profileIndex: Slot; payload: PlainRecord },
    ) => {
      const device = findDevice(state, deviceId) as PlainRecord | undefined;
      if (device) deepAssign(device, { [profileKey(profileIndex)]: payload ?? {} });
    },
  ),
  RESET_ALL_APPMODEL: row(
    'resetAll',
    (
      state,
      { deviceId, profileNum, profile }: { deviceId: string; profileNum: Slot; profile: PlainRecord },
    ) => {
      const held = profileOf(findDevice(state, deviceId), profileNum);
      if (held) deepAssign(held, profile);
    },
  ),

  // the window and the program
  SET_FOCUSSTATUS_APPMODE: row('setFocusStatus', (state, focused: boolean) => void (state.focused = focused)),
  SET_MAXIMIZED: row('setMaximized', (state, flag: boolean) => void (state.isMaximized = flag), persisted),
  SET_APPVERSION_APPMODE: row(
    'setAppVersion',
    (state, text: string) => void (state.appVersion = text),
    persisted,
  ),
  SET_SYSLANGUAGE_APPMODE: row(
    'setSysLanguage',
    (state, text: string) => void (state.systemLanguage = text),
    persisted,
  ),
  SET_LANGUAGE_APPMODE: row(
    'setLanguage',
    (state, language: Language) => void (state.language = language),
    persisted,
  ),
  SET_THEME_APPMODE: row('setTheme', (state, theme: string) => void (state.currentTheme = theme), persisted),
  SET_PREVIEW_THEME_APPMODE: row('setPreviewTheme', (state, theme: string | undefined) => {
    state.previewTheme = theme || '';
  }),
  CLEAR_PREVIEW_THEME_APPMODE: row('clearPreviewTheme', (state, _: void) => void (state.previewTheme = '')),
  SET_APP_UPDATE_STATE: row('setAppUpdateState', (state, update: Partial<AppUpdateState>) => {
    state.appUpdateState = { ...state.appUpdateState, ...update };
  }),
  SET_IS_MANUAL_UPDATING: row(
    'setIsManualUpdating',
    (state, flag: boolean) => void (state.isManualUpdating = flag),
    persisted,
  ),
  SET_DEVICE_UPDATE: row('setDeviceUpdate', (state, update: DeviceUpdate) => {
    endUpdate(state, update.deviceId);
    state.deviceUpdates.push(update);
  }),
  REMOVE_DEVICE_UPDATE: row('removeDeviceUpdate', endUpdate),
  SET_LASTUDISKUPDATEINFO: row(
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
      const others = state.lastUDiskUpdateInfo.filter(
        (one) => one.UdiskProductName !== UdiskProductName || one.UDiskVersionId !== UDiskVersionId,
      );
      const note = { UdiskProductName, UDiskVersionId, Type, ManualPackagePath, underWay, missing };
      state.lastUDiskUpdateInfo = [...others, note];
    },
    persisted,
  ),

  // what the page remembers
  SET_TEST_MODE: row('setTestMode', (state, flag: boolean) => void (state.isTestMode = flag)),
  SET_BUTTON_TEST_RAW_KEY_MODE: row('setButtonTestRawKeyMode', (state, flag: boolean) => {
    state.buttonTestRawKeyMode = flag;
  }),
  SET_GAMEPAD_MODE: row('setGamepadMode', (state, flag: boolean) => void (state.isGamepadMode = flag)),
  SET_EDITING: row('setEditing', (state, flag: boolean) => void (state.editing = flag)),
  SET_PAGETITLE: row('setPageTitle', (state, title: string) => void (state.pageTitle = title)),
  SET_APPDOMRECT: row('setAppDomRect', (state, rect: Required<AppDomRect>) => {
    const { width, height, toolBarHeight, bottomBarHeight, bottomBarTop } = rect;
    state.appDomRect = { width, height, toolBarHeight, bottomBarHeight, bottomBarTop };
  }),
  SET_CUSTOMIZE_COLORS: row(
    'setCustomizeColors',
    (state, colours: string[]) => void (state.customizeColors = colours),
    persisted,
  ),
  SET_TRYGRIPMOTOR: row(
    'setTryGripMotor',
    (state, flag: boolean) => void (state.tryGripMotor = flag),
    persisted,
  ),
  ADD_CONNECTED_PRODUCT_TYPES: row(
    'addConnectedProductTypes',
    (state, types: string[]) => {
      if (!Array.isArray(types)) return;
      state.connectedProductTypes = [...new Set([...(state.connectedProductTypes ?? []), ...types])];
    },
    persisted,
  ),
  ADD_CONNECTED_PRODUCT_ASSETS_FOLDERS: row(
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

/** The arguments after an action's name: its payload, or nothing. */
export type ActionArguments<Action extends ActionName> = [ActionPayload<Action>] extends [void]
  ? []
  : [payload: ActionPayload<Action>];

/** A mutation and a wish for one as they travel between the sides. */
export interface AnyMutation {
  mutation: string;
  payload?: unknown;
}
export interface AnyDispatch {
  action: string;
  payload?: unknown;
}

const byAction = new Map<string | undefined, MutationName>(
  Object.entries(mutations).map(([name, { action }]) => [action, name as MutationName]),
);
byAction.delete(undefined);

/** What an action changes. Nothing for an unknown one. */
export function mutationFor({ action, payload }: AnyDispatch): AnyMutation | undefined {
  const mutation = byAction.get(action);
  return mutation && { mutation, payload };
}

/** Both sides change their copy through this. */
export function applyMutation(state: AppState, { mutation, payload }: AnyMutation): void {
  const { apply } = mutations[mutation as MutationName];
  (apply as (state: AppState, payload: unknown) => void)(state, payload);
}

/** The state file is written after these. */
export const persistedMutations = Object.keys(mutations).filter(
  (name) => mutations[name as MutationName].persisted,
);
