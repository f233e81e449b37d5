import { createRouter, createWebHashHistory, type RouteRecordRaw } from 'vue-router';
import { modelFacts } from '#common/models.ts';
import { hasPage, type PageName } from '#ui/core/tables/pages.ts';
import { pages } from '../pages/pages.ts';
import DevicesPage from './device-list/DevicesPage.vue';
import EntryPage from './frame/EntryPage.vue';
import { hideGlobalTips } from '#ui/core/layers/global-tips.ts';
import ProfileInfo from './frame/ProfileInfo.vue';
import { pathOfPage } from './page-path.ts';
import { resetNavigation } from '#ui/core/input/navigation-repeat.ts';
import { store } from '#ui/core/store/store.ts';

declare module 'vue-router' {
  interface RouteMeta {
    /** The store gets this as `PageTitle`, which no view shows. */
    name?: '' | 'byProfileIndex' | 'DefaultProfileTitle';
    /** The page's model. The device list has none. */
    type?: string;
  }
}

/** The pages of a model, within their common frame, `ProfileInfo`. */
function routesOf(model: string): RouteRecordRaw {
  const pageNames = (Object.keys(pages) as PageName[]).filter((page) => hasPage(model, page));
  const children = pageNames.map((page) => ({
    path: pathOfPage(model, page),
    component: pages[page],
    meta: { name: 'byProfileIndex', type: model } as const,
  }));
  // The router requires a path for the frame, too, although the program only opens its pages.
  return { path: pathOfPage(model, 'overview'), component: ProfileInfo, children };
}

export const appRouter = createRouter({
  history: createWebHashHistory(),
  routes: [
    {
      path: '/',
      component: EntryPage,
      children: [
        { path: '', component: DevicesPage, meta: { name: '' } },
        ...Object.keys(modelFacts).map(routesOf),
      ],
    },
    { path: '/:unknown(.*)*', redirect: '/' },
  ],
});

appRouter.beforeEach(() => {
  resetNavigation();
  hideGlobalTips();
});
// Opens the device list instead of a page whose model is not open. Going back can lead to such a page, and a controller
// can disconnect while its page is being loaded.
appRouter.beforeResolve((to) => {
  const isDeviceList = !to.meta.type;
  const isOfOpenModel = to.meta.type === store.getters.getCurrentDevice?.productType;
  return isDeviceList || isOfOpenModel || '/';
});
appRouter.afterEach((to) => store.dispatch('setPageTitle', to.meta.name ?? ''));
