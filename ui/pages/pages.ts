import type { Component } from 'vue';
import type { Section } from '../shell/tables/products.ts';
import OverviewPage from './overview/OverviewPage.vue';
import { stickModels } from './sticks/stick-models.ts';
import SticksPage from './sticks/SticksPage.vue';
import { triggerModels } from './triggers/trigger-models.ts';
import TriggersPage from './triggers/TriggersPage.vue';

export interface Page {
  view: Component;
  /** The product types that it knows. */
  models: readonly string[];
}

/** The pages of the models. What is not here has no route and no entry in the menu. */
export const pages: { readonly [Name in Section | 'overview' | 'buttonTest']?: Page } = {
  overview: { view: OverviewPage, models: ['V6', 'Z9CE', 'H5ProCE', 'W4_8K'] },
  sticks: { view: SticksPage, models: Object.keys(stickModels) },
  triggers: { view: TriggersPage, models: Object.keys(triggerModels) },
};
