import { useRoute } from 'vue-router';
import type { ModelWith, PageName } from '../tables/pages.ts';

/**
 * The model whose page this is: only models that have a page have a route to it. It stays the same while the page fades
 * out, when the route may already be that of another model.
 */
export const usePageModel = <Page extends PageName>() => useRoute().meta.type as ModelWith<Page>;
