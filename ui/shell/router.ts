import { createRouter, createWebHashHistory, type RouteRecordRaw } from 'vue-router';
import { models } from '#common/models.ts';
import { hasPage, type PageName } from '#ui/core/tables/pages.ts';
import { pages } from '../pages/pages.ts';
import DevicesPage from './device-list/DevicesPage.vue';
import EntryPage from './frame/EntryPage.vue';
import { hideGlobalTips } from '#ui/core/layers/global-tips.ts';
import ProfileInfo from './frame/ProfileInfo.vue';
import { resetNavigation } from '#ui/core/input/navigation-repeat.ts';
import { store } from '#ui/core/store/store.ts';

declare module 'vue-router' {
  interface RouteMeta {
    /** How the store names the page. */
    name?: '' | 'byProfileIndex' | 'DefaultProfileTitle';
    /** The product type whose pages these are. */
    type?: string;
  }
}

/** A model's pages, inside the frame that they share. */
function routesOf(model: string): RouteRecordRaw {
  const home = `/${model}/profileInfo`;
  const meta = { name: 'byProfileIndex', type: model } as const;
  const path: Record<string, string> = { overview: home, buttonTest: `/${model}/buttonTest` };
  const children = Object.entries(pages)
    .filter(([name]) => hasPage(model, name as PageName))
    .map(([name, component]) => ({ path: path[name] ?? `${home}/${name}`, component, meta }));
  return { path: home, component: ProfileInfo, children };
}

export const appRouter = createRouter({
  history: createWebHashHistory(),
  routes: [
    {
      path: '/',
      component: EntryPage,
      children: [
        { path: '', component: DevicesPage, meta: { name: '' } },
        ...Object.keys(models).map(routesOf),
      ],
    },
    { path: '/:unknown(.*)*', redirect: '/' },
  ],
});

appRouter.beforeEach(() => {
  resetNavigation();
  hideGlobalTips();
});
// The way back can lead to the pages of a device that is gone, and a device can go while its page is fetched.
appRouter.beforeResolve(
  (to) => !to.meta.type || to.meta.type === store.getters.getCurrentDevice?.productType || '/',
);
appRouter.afterEach((to) => store.dispatch('setPageTitle', to.meta.name ?? ''));
