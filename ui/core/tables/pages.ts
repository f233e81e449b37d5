import { modelFacts, type ModelName } from '#common/models.ts';
import { Products, type SettingsPage, type SettingsPageOf } from './products.ts';

export type PageName = SettingsPage | 'overview' | 'buttonTest';

/** The pages of a model: the button test, its settings pages and, if it has any of those, their overview. */
type PageOf<Name extends ModelName> =
  'buttonTest' | SettingsPageOf<Name> | ([SettingsPageOf<Name>] extends [never] ? never : 'overview');

export type ModelWithPage<Page extends PageName> = {
  [Name in ModelName]: Page extends PageOf<Name> ? Name : never;
}[ModelName];

/** The pages that a model has. Only these have a route. */
export function pagesOf(model: ModelName): PageName[] {
  const settingsPages = Object.keys(Products[model].Menus) as SettingsPage[];
  return settingsPages.length ? ['buttonTest', 'overview', ...settingsPages] : ['buttonTest'];
}

export const hasPage = (model: string, page: PageName): boolean =>
  Object.hasOwn(modelFacts, model) && pagesOf(model as ModelName).includes(page);
