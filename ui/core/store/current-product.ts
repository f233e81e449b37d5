import { computed } from 'vue';
import { store } from '../store/store.ts';
import { productUi } from '../tables/products.ts';

export const currentProduct = computed(() => productUi(store.getters.getCurrentDevice?.productType));
export const currentFeatures = computed(() => currentProduct.value.Features);
