import { computed, ref } from 'vue';
import type { DeviceRecord } from '#common/records/device.ts';
import { store } from '#ui/core/store/store.ts';
import { supportedDevices } from '#ui/core/tables/supported-devices.ts';
import { pluggedDevices } from './plugged-devices.ts';

/** The models in the device list. Some are hidden until a controller of that model has been connected. */
const listedModels = computed(() => {
  const { getConnectedProductTypes, getConnectedAssetsFolderByProductType } = store.getters;
  const pluggedModels = pluggedDevices.value.map(({ productType }) => productType);
  const knownModels = new Set([...getConnectedProductTypes, ...pluggedModels]);
  const models = supportedDevices.filter(
    ({ isHidden, productType }) => !isHidden || knownModels.has(productType),
  );
  // Each model is shown as the edition that was connected last.
  return models.map((model) => {
    const lastEdition = getConnectedAssetsFolderByProductType(model.productType);
    return { ...model, AssetsFolder: lastEdition ?? model.AssetsFolder };
  });
});

/**
 * The selected model. Until one is selected, this is empty, and the list shows its first model. Kept while the list is
 * closed, so that a controller is still selected after its update.
 */
const selectedType = ref('');

export function useDeviceSelection() {
  /** The id of the selected device. If no device of the model has this id, the first one is selected. */
  const selectedId = ref('');
  const model = computed(
    () =>
      listedModels.value.find(({ productType }) => productType === selectedType.value) ??
      listedModels.value[0]!,
  );
  function isOfModel(device: { productType: string }): boolean {
    return device.productType === model.value.productType;
  }

  const devicesOfModel = computed(() => store.getters.getDevices.filter(isOfModel));
  const deviceIndex = computed(() => {
    const index = devicesOfModel.value.findIndex(({ deviceId }) => deviceId === selectedId.value);
    return Math.max(0, index);
  });

  function selectDevice(device: Pick<DeviceRecord, 'productType' | 'deviceId'>): void {
    selectedType.value = device.productType;
    selectedId.value = device.deviceId;
  }

  return {
    models: listedModels,
    selectedType,
    model,
    /** The selected device. Undefined if no device of the model is connected. */
    device: computed(() => devicesOfModel.value[deviceIndex.value]),
    /** True if a device of the model has connected, but is still being read. */
    isDeviceLoading: computed(() => store.getters.getLoadingDevices.some(isOfModel)),
    selectDevice,
    /** True if the model has a next device (1) or a previous one (-1). */
    canStep: (by: 1 | -1): boolean => devicesOfModel.value[deviceIndex.value + by] !== undefined,
    step: (by: 1 | -1): void => selectDevice(devicesOfModel.value[deviceIndex.value + by]!),
  };
}
