import type { Profile, ProfileSlot } from '../records/profile.ts';
import { currentDevice, profileInSlot } from './devices.ts';
import type { AppState } from './state.ts';

export const getters = {
  getDevices: (state: AppState) => state.Devices,
  getLoadingDevices: (state: AppState) => state.LoadingDevices,
  getCurrentDevice: currentDevice,
  /** The profile in the open slot of the current device, or -1 if there is no current device. */
  getCurrentProfile: (state: AppState): Partial<Profile> | undefined | -1 => {
    const device = currentDevice(state);
    return device ? profileInSlot(device, device.currentProfileIndex) : -1;
  },
  getCurrentProfileIndex: (state: AppState): ProfileSlot | -1 =>
    currentDevice(state)?.currentProfileIndex ?? -1,
  getCurrentProfileName: (state: AppState) => currentDevice(state)?.currentProfileName,
  getConnectedProductTypes: (state: AppState) => state.connectedProductTypes ?? [],
  getConnectedProductAssetsFolders: (state: AppState) => state.connectedProductAssetsFolders ?? {},
  getConnectedAssetsFolderByProductType:
    (state: AppState) =>
    (productType: string): string | undefined =>
      state.connectedProductAssetsFolders?.[productType],
  getEffectiveTheme: (state: AppState) => state.previewTheme || state.currentTheme,
  getCurrentTheme: (state: AppState) => state.currentTheme,
  getPreviewTheme: (state: AppState) => state.previewTheme,
  getLanguage: (state: AppState) => state.language,
  getSystemLanguage: (state: AppState) => state.systemLanguage,
  getAppVersion: (state: AppState) => state.appVersion,
  getAppUpdateState: (state: AppState) => state.appUpdateState,
  getAppDomRect: (state: AppState) => state.appDomRect,
  getCustomizeColors: (state: AppState) => state.customizeColors,
  getTryGripMotor: (state: AppState) => state.tryGripMotor,
  getIsEditing: (state: AppState) => state.editing,
  getIsManualUpdating: (state: AppState) => state.isManualUpdating,
  getDeviceUpdates: (state: AppState) => state.deviceUpdates,
  getLastUDiskUpdateInfo: (state: AppState) => state.lastUDiskUpdateInfo.at(-1)!,
  PageTitle: (state: AppState) => state.pageTitle,
  HasPageTitle: (state: AppState) => state.pageTitle !== '',
  ShowQuickAction: (state: AppState) => state.showQuickAction,
  IsMaximized: (state: AppState) => state.isMaximized,
  IsGamepadMode: (state: AppState) => state.isGamepadMode,
  IsTestMode: (state: AppState) => state.isTestMode,
  ButtonTestRawKeyMode: (state: AppState) => state.buttonTestRawKeyMode,
  IsUpdating: (state: AppState) => state.isUpdating,
  isFocused: (state: AppState) => state.focused,
} as const;

export type Getters = { readonly [Name in keyof typeof getters]: ReturnType<(typeof getters)[Name]> };
