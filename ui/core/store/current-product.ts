import { computed } from 'vue';
import { store } from '../store/store.ts';
import { productUi } from '../tables/products.ts';

/** How the pages differ for the current controller's model. */
export const currentProduct = computed(() => productUi(store.getters.getCurrentDevice?.productType));
export const currentFeatures = computed(() => currentProduct.value.Features);
