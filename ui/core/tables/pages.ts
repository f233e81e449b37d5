import { models, type ModelName } from '#common/models.ts';
import { Products, type Section, type SectionOf } from './products.ts';

export type PageName = Section | 'overview' | 'buttonTest';

/** The pages of a model. Models with settings sections also have an overview of them. */
type PageOf<Name extends ModelName> =
  'buttonTest' | SectionOf<Name> | ([SectionOf<Name>] extends [never] ? never : 'overview');

/** The models that have a page. */
export type ModelWith<Page extends PageName> = {
  [Name in ModelName]: Page extends PageOf<Name> ? Name : never;
}[ModelName];

/** Returns the pages of a model. All other pages have no route and no menu entry for it. */
export function pagesOf(model: ModelName): PageName[] {
  const sections = Object.keys(Products[model].Menus) as Section[];
  return sections.length ? ['buttonTest', 'overview', ...sections] : ['buttonTest'];
}

export const hasPage = (model: string, page: PageName): boolean =>
  Object.hasOwn(models, model) && pagesOf(model as ModelName).includes(page);
