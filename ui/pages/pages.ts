import type { Component } from 'vue';
import type { PageName } from '#ui/core/tables/pages.ts';

export const pages: Record<PageName, () => Promise<{ default: Component }>> = {
  overview: () => import('./overview/OverviewPage.vue'),
  buttonTest: () => import('./buttontest/ButtonTestPage.vue'),
  mapping: () => import('./mapping/MappingPage.vue'),
  sticks: () => import('./sticks/SticksPage.vue'),
  triggers: () => import('./triggers/TriggersPage.vue'),
  motion: () => import('./motion/MotionPage.vue'),
  motors: () => import('./motors/MotorsPage.vue'),
  rgb: () => import('./lights/LightsPage.vue'),
  screen: () => import('./screen/ScreenPage.vue'),
};

/** Loads the code of all pages, which then open without a delay. Call when the window is idle. */
export const preloadPages = (): Promise<unknown> => Promise.all(Object.values(pages).map((load) => load()));
