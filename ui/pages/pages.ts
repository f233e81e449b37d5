import type { Component } from 'vue';
import type { PageName } from '#ui/core/tables/pages.ts';

/** The component of each page. Loaded when the page is first opened, or earlier by `preloadPages`. */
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

/** Call when the window is idle, so that all pages open without a delay. */
export const preloadPages = (): Promise<unknown> => Promise.all(Object.values(pages).map((load) => load()));
