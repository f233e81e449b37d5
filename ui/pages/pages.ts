import type { Component } from 'vue';
import type { Section } from '../shell/tables/products.ts';
import OverviewPage from './overview/OverviewPage.vue';

export interface Page {
  view: Component;
  /** The product types that it knows. */
  models: readonly string[];
}

/** The pages of the models. What is not here has no route and no entry in the menu. */
export const pages: { readonly [Name in Section | 'overview' | 'buttonTest']?: Page } = {
  overview: { view: OverviewPage, models: ['V6', 'Z9CE', 'H5ProCE', 'W4_8K'] },
};
