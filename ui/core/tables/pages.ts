import type { ModelName } from '#common/models.ts';
import type { Section } from './products.ts';

export type PageName = Section | 'overview' | 'buttonTest';

const withResponses: readonly ModelName[] = ['V6', 'Z9CE', 'H5ProCE', 'W4_8K'];

/** Which models have which page. What is not here has no route and no entry in the menu. */
export const pageModels = {
  overview: [...withResponses, 'Z9Pro', 'Z8MPro', 'Z8M2', 'Z9XS'],
  sticks: withResponses,
  triggers: withResponses,
} satisfies { readonly [Name in PageName]?: readonly ModelName[] };

export const hasPage = (model: string, page: PageName): boolean =>
  (pageModels as Partial<Record<PageName, readonly string[]>>)[page]?.includes(model) ?? false;
