import type { DeviceRecord } from '#common/records/device.ts';
import { isRecord } from '#common/plain-data.ts';
import { store } from '../store/store.ts';

/** The current device, or an empty record. */
export const getDeviceConfig = (): Partial<DeviceRecord> => store.getters.getCurrentDevice ?? {};

export const getAssetsFolder = (): string | undefined => getDeviceConfig().AssetsFolder;

/** What the catalogue says of the current device's abilities. */
export function getFeature<Value>(name: string, fallback: Value): Value;
export function getFeature(name: string): unknown;
export function getFeature(name: string, fallback?: unknown): unknown {
  return getDeviceConfig().features?.[name] ?? fallback;
}

export function getFeatureState(name: string, fallback = ''): string {
  const value = getFeature(name);
  const state = isRecord(value) ? value.state : value;
  return typeof state === 'string' ? state : fallback;
}

export const isFeatureEnabled = (name: string): boolean => getFeatureState(name) === 'enabled';
export const isFeatureDisabled = (name: string): boolean => getFeatureState(name) === 'disabled';
export const isFeatureHidden = (name: string): boolean => getFeatureState(name) === 'hidden';
