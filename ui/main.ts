import './shell/theme/themes/index.css';
import './shell/theme/base.css';
import { createApp } from 'vue';
import Home from './shell/frame/Home.vue';
import { listenForShortcuts } from './shell/frame/shortcuts.ts';
import { startControllerInput } from '#ui/core/input/start-controller-input.ts';
import { preloadPages } from './pages/pages.ts';
import { RendererLogger } from '#ui/core/logger.ts';
import { sendWaitingSave } from '#ui/core/messages/delayed-save.ts';
import { appRouter } from './shell/router.ts';
import { connectStore } from '#ui/core/store/store.ts';
import { settleLanguage } from '#ui/core/store/language.ts';
import { declareFonts, loadFirstFonts } from './shell/theme/fonts.ts';

const logger = new RendererLogger();
// For the developer tools.
Object.assign(window, { logger });

declareFonts();
// The first picture already has the user's theme and the final letters.
await Promise.all([connectStore(), loadFirstFonts()]);
settleLanguage();

window.addEventListener('pagehide', sendWaitingSave);

listenForShortcuts();
startControllerInput(() => appRouter.currentRoute.value.path.endsWith('/buttonTest'));

const app = createApp(Home).use(appRouter);
logger.watchViews(app, appRouter);
app.mount('#app');
requestIdleCallback(() => void preloadPages());
