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
// A closing window waits for this request. As it can close before the page is drawn, this listener comes first.
bridge.on('WindowClosingNotice', () => rendererIpc.send('WindowCloseRequest'));

const logger = new RendererLogger();
// The logger and the store can be used in the console of the developer tools.
Object.assign(window, { logger, store });

async function loadTexts(): Promise<void> {
  await storeConnected;
  await initLanguage();
  await declareFontsOf(i18n.locale);
}

// The page is only drawn once its texts and fonts are loaded. Otherwise, its look would change a moment later.
await Promise.all([loadTexts(), loadInitialFonts()]);

listenForShortcuts();
/** True in the button test, where keys are displayed instead of operating the program. False while a dialog is open. */
const isButtonTest = (): boolean =>
  !topmostDialog() && appRouter.currentRoute.value.path.endsWith('/buttonTest');
startControllerInput(isButtonTest);

const app = createApp(Home).use(appRouter);
logger.watchViews(app, appRouter);
app.mount('#app');
watchPageVisibility();

/** Runs an action once the page is drawn and idle. While its fonts load, the page is also idle, but not drawn yet. */
function afterFirstPaint(action: () => void): void {
  const paintObserver = new PerformanceObserver((paints) => {
    const isPageDrawn = paints.getEntriesByName('first-contentful-paint').length > 0;
    if (!isPageDrawn) return;
    paintObserver.disconnect();
    requestIdleCallback(action);
  });
  // `buffered` also reports a paint that came before this call.
  paintObserver.observe({ type: 'paint', buffered: true });
}
afterFirstPaint(() => void Promise.all([preloadPages(), declareAllFonts()]));
