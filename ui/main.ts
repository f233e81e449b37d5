import './shell/theme/themes/index.css';
import './shell/theme/base.css';
import { createApp } from 'vue';
import Home from './shell/frame/Home.vue';
import { listenForShortcuts } from './shell/frame/shortcuts.ts';
import { startControllerInput } from './shell/input/start-controller-input.ts';
import { RendererLogger } from './shell/logger.ts';
import { sendWaitingSave } from './shell/messages/delayed-save.ts';
import { appRouter } from './shell/router.ts';
import { connectStore } from './shell/store/store.ts';
import { settleLanguage } from './shell/tables/languages.ts';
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
