import { models, type ModelName } from '#common/models.ts';
import { Products, type Section, type SectionOf } from './products.ts';

export type PageName = Section | 'overview' | 'buttonTest';

/** A model with sections has an overview of them. */
type PageOf<Name extends ModelName> =
  'buttonTest' | SectionOf<Name> | ([SectionOf<Name>] extends [never] ? never : 'overview');

export type ModelWith<Page extends PageName> = {
  [Name in ModelName]: Page extends PageOf<Name> ? Name : never;
}[ModelName];

/** What is not among them has no route and no entry in the menu. */
export function pagesOf(model: ModelName): PageName[] {
  const sections = Object.keys(Products[model].Menus) as Section[];
  return sections.length ? ['buttonTest', 'overview', ...sections] : ['buttonTest'];
}

export const hasPage = (model: string, page: PageName): boolean =>
  Object.hasOwn(models, model) && pagesOf(model as ModelName).includes(page);
