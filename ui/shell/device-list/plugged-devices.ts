import { computed } from 'vue';
import { store } from '#ui/core/store/store.ts';

/** All connected devices. Those that the main side is still reading come last. */
export const pluggedDevices = computed(() => [
  ...store.getters.getDevices,
  ...store.getters.getLoadingDevices,
]);

/** Stores the connected models and editions. The device list still shows them after they have disconnected. */
export function rememberConnectedModels(): void {
  const editions = pluggedDevices.value.map(({ productType, AssetsFolder }) => ({
    productType,
    AssetsFolder,
  }));
  if (!editions.length) return;
  const productTypes = editions.map(({ productType }) => productType);
  store.dispatch('addConnectedProductTypes', productTypes);
  store.dispatch('addConnectedProductAssetsFolders', editions);
}
