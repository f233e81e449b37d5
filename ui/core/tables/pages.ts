import { models, type ModelName } from '#common/models.ts';
import { productUi, type Section } from './products.ts';

export type PageName = Section | 'overview' | 'buttonTest';

const allModels = Object.keys(models) as ModelName[];
const withSettings = allModels.filter((model) => model !== 'Z9Lite');
const withSection = (section: Section): ModelName[] =>
  withSettings.filter((model) => section in productUi(model).Menus);

/** Which models have which page. What is not here has no route and no entry in the menu. */
export const pageModels = {
  overview: withSettings,
  buttonTest: allModels,
  mapping: withSection('mapping'),
  sticks: withSection('sticks'),
  triggers: withSection('triggers'),
  motion: withSection('motion'),
  motors: withSection('motors'),
  rgb: withSection('rgb'),
  screen: withSection('screen'),
} satisfies { readonly [Name in PageName]?: readonly ModelName[] };

export const hasPage = (model: string, page: PageName): boolean =>
  (pageModels as Partial<Record<PageName, readonly string[]>>)[page]?.includes(model) ?? false;
