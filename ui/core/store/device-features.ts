import type { DeviceRecord } from '#common/records/device.ts';
import type { ModelFeatures, SwitchedFeature } from '#common/records/features.ts';
import { store } from '../store/store.ts';

/** The current device, or an empty record. */
export const getDeviceConfig = (): Partial<DeviceRecord> => store.getters.getCurrentDevice ?? {};

export const getAssetsFolder = (): string | undefined => getDeviceConfig().AssetsFolder;

/** What the catalogue says of the current device's abilities. */
export const getFeature = <Name extends keyof ModelFeatures>(name: Name): ModelFeatures[Name] =>
  getDeviceConfig().features?.[name];

export const isFeatureEnabled = (name: SwitchedFeature): boolean => getFeature(name) === 'enabled';
export const isFeatureDisabled = (name: SwitchedFeature): boolean => getFeature(name) === 'disabled';
