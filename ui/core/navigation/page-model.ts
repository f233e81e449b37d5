import { useRoute } from 'vue-router';
import type { ModelWith, PageName } from '../tables/pages.ts';

/**
 * Returns the model that a page is shown for. Call it in the page's setup: while the page fades out, the route can
 * already belong to another model. Only models that have the page have a route to it, so the type names no others.
 */
export const usePageModel = <Page extends PageName>() => useRoute().meta.type as ModelWith<Page>;
