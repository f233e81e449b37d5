import type { ModelName } from '#common/models.ts';
import type { Section } from './products.ts';

export type PageName = Section | 'overview' | 'buttonTest';

const withSettings: readonly ModelName[] = [
  ...(['V6', 'Solvanta', 'V7', 'Z9CE', 'H5ProCE', 'W4_8K'] as const),
  ...(['Z9Pro', 'Z8MPro', 'Z8M2', 'P6S', 'Z9XS'] as const),
];

/** Which models have which page. What is not here has no route and no entry in the menu. */
export const pageModels = {
  overview: withSettings,
  buttonTest: [...withSettings, 'Z9Lite'],
  mapping: withSettings,
  sticks: withSettings,
  triggers: withSettings,
  motion: withSettings.filter((model) => model !== 'Z8M2'),
  motors: withSettings.filter((model) => model !== 'Z9CE'),
  rgb: withSettings.filter((model) => model !== 'P6S'),
} satisfies { readonly [Name in PageName]?: readonly ModelName[] };

export const hasPage = (model: string, page: PageName): boolean =>
  (pageModels as Partial<Record<PageName, readonly string[]>>)[page]?.includes(model) ?? false;
