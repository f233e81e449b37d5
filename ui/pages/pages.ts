import type { Component } from 'vue';
import type { PageName } from '#ui/core/tables/pages.ts';

/** Loaded when they are first opened, or when the window has nothing else to do. */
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

export const preloadPages = (): Promise<unknown> => Promise.all(Object.values(pages).map((load) => load()));
