import { useRoute } from 'vue-router';
import type { ModelWithPage, PageName } from '../tables/pages.ts';

/**
 * Returns the model whose page is open. Call it in the page's setup: while the page fades out, the route can already
 * belong to another model.
 */
export const usePageModel = <Page extends PageName>() => useRoute().meta.type as ModelWithPage<Page>;
