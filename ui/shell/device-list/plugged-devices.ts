import { computed } from 'vue';
import { store } from '#ui/core/store/store.ts';

/** All connected devices, also those that are still being read. */
export const pluggedDevices = computed(() => [
  ...store.getters.getDevices,
  ...store.getters.getLoadingDevices,
]);

/** Stores which models and editions are connected. The list keeps showing them when they are disconnected. */
export function rememberConnectedModels(): void {
  const devices = pluggedDevices.value.map(({ productType, AssetsFolder }) => ({
    productType,
    AssetsFolder,
  }));
  if (!devices.length) return;
  store.dispatch(
    'addConnectedProductTypes',
    devices.map(({ productType }) => productType),
  );
  store.dispatch('addConnectedProductAssetsFolders', devices);
}
