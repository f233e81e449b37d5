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
    /** The page's title, as the store names it. */
    name?: '' | 'byProfileIndex' | 'DefaultProfileTitle';
    /** The product type of the model that the page belongs to. */
    type?: string;
  }
}

/** The routes to a model's pages, which share the frame `ProfileInfo.vue`. */
function routesOf(model: string): RouteRecordRaw {
  const overviewPath = `/${model}/profileInfo`;
  const meta = { name: 'byProfileIndex', type: model } as const;
  const specialPaths: Record<string, string> = {
    overview: overviewPath,
    buttonTest: `/${model}/buttonTest`,
  };
  const children = Object.entries(pages)
    .filter(([name]) => hasPage(model, name as PageName))
    .map(([name, component]) => ({ path: specialPaths[name] ?? `${overviewPath}/${name}`, component, meta }));
  return { path: overviewPath, component: ProfileInfo, children };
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
// Opens the device list instead of pages whose device is not connected. Going back can lead to such pages, and a device
// can disconnect while its page is being loaded.
appRouter.beforeResolve(
  (to) => !to.meta.type || to.meta.type === store.getters.getCurrentDevice?.productType || '/',
);
appRouter.afterEach((to) => store.dispatch('setPageTitle', to.meta.name ?? ''));
