import { computed, ref } from 'vue';
import type { DeviceRecord } from '#common/records/device.ts';
import { store } from '#ui/core/store/store.ts';
import { supportedDevices } from '#ui/core/tables/supported-devices.ts';
import { pluggedDevices } from './plugged-devices.ts';

/** The models in the list. Each is shown as the edition that was connected last. */
const listedModels = computed(() => {
  const pluggedModels = pluggedDevices.value.map(({ productType }) => productType);
  const knownModels = new Set([...store.getters.getConnectedProductTypes, ...pluggedModels]);
  return supportedDevices
    .filter(({ isHidden, productType }) => !isHidden || knownModels.has(productType))
    .map((model) => ({
      ...model,
      AssetsFolder:
        store.getters.getConnectedAssetsFolderByProductType(model.productType) ?? model.AssetsFolder,
    }));
});

/**
 * The selected model. It is kept while the list is closed, so that a controller that disconnects for its update is
 * still selected when it reconnects.
 */
const selectedType = ref('');

/** The selection of the device list: one model, and one of the connected devices of that model. */
export function useDeviceSelection() {
  selectedType.value ||= store.getters.getConnectedProductTypes.at(-1) ?? '';
  const selectedId = ref('');
  const model = computed(
    () =>
      listedModels.value.find(({ productType }) => productType === selectedType.value) ??
      listedModels.value[0]!,
  );
  const isOfModel = (device: { productType: string }): boolean =>
    device.productType === model.value.productType;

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
    /** Undefined if no device of the model is connected. */
    device: computed(() => devicesOfModel.value[deviceIndex.value]),
    /** True while a device of the model has connected, but is still being read. */
    isDeviceLoading: computed(() => store.getters.getLoadingDevices.some(isOfModel)),
    selectDevice,
    /** Whether there is a previous or next device of the same model. */
    canStep: (by: 1 | -1): boolean => devicesOfModel.value[deviceIndex.value + by] !== undefined,
    step: (by: 1 | -1): void => selectDevice(devicesOfModel.value[deviceIndex.value + by]!),
  };
}
