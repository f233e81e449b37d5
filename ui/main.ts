import './shell/theme/themes/index.css';
import './shell/theme/base.css';
import { connected } from './shell/first-questions.ts';
import { createApp } from 'vue';
import Home from './shell/frame/Home.vue';
import { listenForShortcuts } from './shell/frame/shortcuts.ts';
import { startControllerInput } from '#ui/core/input/start-controller-input.ts';
import { preloadPages } from './pages/pages.ts';
import { topmostDialog } from '#ui/core/layers/open-dialogs.ts';
import { RendererLogger } from '#ui/core/logger.ts';
import { finishEdits } from '#ui/core/messages/delayed-save.ts';
import { followSight } from '#ui/core/messages/page-sight.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { bridge } from '#ui/core/platform.ts';
import { appRouter } from './shell/router.ts';
import { settleLanguage } from '#ui/core/store/language.ts';
import { store } from '#ui/core/store/store.ts';
import { i18n } from '#ui/locales/i18n.ts';
import { declareAllSigns, declareSignsOf, loadFirstFonts } from './shell/theme/fonts.ts';

window.addEventListener('pagehide', finishEdits);
// The window waits for this, also while the page is still on its way to the first picture.
bridge.on('WindowClosingNotice', () => rendererIpc.send('WindowCloseRequest'));

const logger = new RendererLogger();
// For the developer tools.
Object.assign(window, { logger, store });

async function settleTexts(): Promise<void> {
  await connected;
  await settleLanguage();
  await declareSignsOf(i18n.locale);
}

// The first picture already has the user's theme and language, and the final letters.
await Promise.all([settleTexts(), loadFirstFonts()]);

listenForShortcuts();
// What opens over the test is driven as everywhere else.
startControllerInput(() => !topmostDialog() && appRouter.currentRoute.value.path.endsWith('/buttonTest'));

const app = createApp(Home).use(appRouter);
logger.watchViews(app, appRouter);
app.mount('#app');
followSight();

/** Idle time there is before it as well, while it waits for its parts. The controllers' drawings come after it. */
function afterFirstPicture(act: () => void): void {
  new PerformanceObserver((list, observer) => {
    if (!list.getEntriesByName('first-contentful-paint').length) return;
    observer.disconnect();
    requestIdleCallback(act);
  }).observe({ type: 'paint', buffered: true });
}
afterFirstPicture(() => void Promise.all([preloadPages(), declareAllSigns()]));
