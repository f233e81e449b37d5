import { computed, ref } from 'vue';
import type { DeviceRecord } from '#common/records/device.ts';
import { store } from '#ui/core/store/store.ts';
import { supportedDevices } from '#ui/core/tables/supported-devices.ts';
import { pluggedDevices } from './plugged-devices.ts';

/** The models of the list, in the edition that was connected last. */
const shownModels = computed(() => {
  const plugged = pluggedDevices.value.map(({ productType }) => productType);
  const known = new Set([...store.getters.getConnectedProductTypes, ...plugged]);
  return supportedDevices
    .filter(({ isHidden, productType }) => !isHidden || known.has(productType))
    .map((model) => ({
      ...model,
      AssetsFolder:
        store.getters.getConnectedAssetsFolderByProductType(model.productType) ?? model.AssetsFolder,
    }));
});

/** Stays while a device's pages are open: the one that leaves them for its update is shown until it is back. */
const productType = ref('');

/** One model is selected, and of its connected devices one is shown. */
export function shownDevices() {
  productType.value ||= store.getters.getConnectedProductTypes.at(-1) ?? '';
  const deviceId = ref('');
  const model = computed(
    () => shownModels.value.find((one) => one.productType === productType.value) ?? shownModels.value[0]!,
  );
  const isOfModel = (one: { productType: string }): boolean => one.productType === model.value.productType;

  const devices = computed(() => store.getters.getDevices.filter(isOfModel));
  const place = computed(() => {
    const found = devices.value.findIndex((one) => one.deviceId === deviceId.value);
    return Math.max(0, found);
  });

  function show(device: Pick<DeviceRecord, 'productType' | 'deviceId'>): void {
    productType.value = device.productType;
    deviceId.value = device.deviceId;
  }

  return {
    models: shownModels,
    productType,
    model,
    device: computed(() => devices.value[place.value]),
    /** A controller of the model is being read. */
    isArriving: computed(() => store.getters.getLoadingDevices.some(isOfModel)),
    show,
    canStep: (by: 1 | -1): boolean => devices.value[place.value + by] !== undefined,
    step: (by: 1 | -1): void => show(devices.value[place.value + by]!),
  };
}
