import { computed, ref, watch } from 'vue';
import { store } from '#ui/core/store/store.ts';
import { supportedDevices } from '#ui/core/tables/supported-devices.ts';

/** The models of the list, in the edition that was connected last. */
const shownModels = computed(() =>
  supportedDevices
    .filter(
      ({ isHidden, productType }) =>
        !isHidden || store.getters.getConnectedProductTypes.includes(productType),
    )
    .map((model) => ({
      ...model,
      AssetsFolder:
        store.getters.getConnectedAssetsFolderByProductType(model.productType) ?? model.AssetsFolder,
    })),
);

/** One model is selected, and of its connected devices one is shown. */
export function shownDevices() {
  const productType = ref<string>('V6');
  const model = computed(
    () => shownModels.value.find((one) => one.productType === productType.value) ?? shownModels.value[0]!,
  );
  const place = ref(0);

  const devices = computed(() =>
    store.getters.getDevices.filter((one) => one.productType === model.value.productType),
  );
  const device = computed(() => devices.value[place.value]);
  watch(productType, () => (place.value = 0));
  watch(devices, ({ length }) => (place.value = Math.max(0, Math.min(place.value, length - 1))));

  return {
    models: shownModels,
    productType,
    model,
    device,
    canStep: (by: 1 | -1): boolean => devices.value[place.value + by] !== undefined,
    step: (by: 1 | -1): void => void (place.value += by),
  };
}
