import './shell/theme/themes/index.css';
import './shell/theme/base.css';
import { storeConnected } from './shell/early-requests.ts';
import { createApp } from 'vue';
import Home from './shell/frame/Home.vue';
import { listenForShortcuts } from './shell/frame/shortcuts.ts';
import { startControllerInput } from '#ui/core/input/start-controller-input.ts';
import { preloadPages } from './pages/pages.ts';
import { topmostDialog } from '#ui/core/layers/open-dialogs.ts';
import { RendererLogger } from '#ui/core/logger.ts';
import { finishEdits } from '#ui/core/messages/delayed-save.ts';
import { watchPageVisibility } from '#ui/core/messages/page-visibility.ts';
import { rendererIpc } from '#ui/core/messages/renderer-ipc.ts';
import { bridge } from '#ui/core/platform.ts';
import { appRouter } from './shell/router.ts';
import { initLanguage } from '#ui/core/store/language.ts';
import { store } from '#ui/core/store/store.ts';
import { i18n } from '#ui/locales/i18n.ts';
import { declareAllFonts, declareFontsOf, loadInitialFonts } from './shell/theme/fonts.ts';

window.addEventListener('pagehide', finishEdits);
// Before the window closes, it waits for this answer, even if the page has not been drawn yet.
bridge.on('WindowClosingNotice', () => rendererIpc.send('WindowCloseRequest'));

const logger = new RendererLogger();
// For use in the developer tools.
Object.assign(window, { logger, store });

async function loadTexts(): Promise<void> {
  await storeConnected;
  await initLanguage();
  await declareFontsOf(i18n.locale);
}

// The page is first drawn when it has the player's theme and language, and its fonts. So nothing changes afterwards.
await Promise.all([loadTexts(), loadInitialFonts()]);

listenForShortcuts();
// Buttons are only tested while no dialog is open: dialogs over the button test are used like all others.
const isButtonTest = (): boolean =>
  !topmostDialog() && appRouter.currentRoute.value.path.endsWith('/buttonTest');
startControllerInput(isButtonTest);

const app = createApp(Home).use(appRouter);
logger.watchViews(app, appRouter);
app.mount('#app');
watchPageVisibility();

/**
 * Runs the action when the page has been drawn and is idle. Waiting for idle time alone is not enough: there is some
 * before, while the page waits for its fonts and pictures.
 */
function afterFirstPaint(action: () => void): void {
  new PerformanceObserver((list, observer) => {
    if (!list.getEntriesByName('first-contentful-paint').length) return;
    observer.disconnect();
    requestIdleCallback(action);
  }).observe({ type: 'paint', buffered: true });
}
afterFirstPaint(() => void Promise.all([preloadPages(), declareAllFonts()]));
