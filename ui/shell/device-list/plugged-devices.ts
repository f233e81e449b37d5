import { computed } from 'vue';
import { store } from '#ui/core/store/store.ts';

/** Also those that are still being read. */
export const pluggedDevices = computed(() => [
  ...store.getters.getDevices,
  ...store.getters.getLoadingDevices,
]);

/** Models that were connected once stay in the list, in the edition that came last. */
export function rememberModels(): void {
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
