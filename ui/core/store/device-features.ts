import type { DeviceRecord } from '#common/records/device.ts';
import type { ModelFeatures, SwitchedFeature } from '#common/records/features.ts';
import { store } from '../store/store.ts';

/** The record of the current controller. Empty without a controller. */
export const getDeviceConfig = (): Partial<DeviceRecord> => store.getters.getCurrentDevice ?? {};

export const getAssetsFolder = (): string | undefined => getDeviceConfig().AssetsFolder;

/** A feature of the current controller. Undefined if the catalogue of controllers says nothing about it. */
export const getFeature = <Name extends keyof ModelFeatures>(name: Name): ModelFeatures[Name] =>
  getDeviceConfig().features?.[name];

export const isFeatureEnabled = (name: SwitchedFeature): boolean => getFeature(name) === 'enabled';
export const isFeatureDisabled = (name: SwitchedFeature): boolean => getFeature(name) === 'disabled';
