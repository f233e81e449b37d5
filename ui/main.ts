import './shell/theme/themes/index.css';
import './shell/theme/base.css';
import { createApp } from 'vue';
import Home from './shell/frame/Home.vue';
import { RendererLogger } from './shell/logger.ts';
import { connectStore } from './shell/store/store.ts';
import { declareFonts, loadFirstFonts } from './shell/theme/fonts.ts';

const logger = new RendererLogger();
// For the developer tools.
Object.assign(window, { logger });

declareFonts();
// The first picture already has the user's theme and the final letters.
await Promise.all([connectStore(), loadFirstFonts()]);

const app = createApp(Home);
logger.watchViews(app);
app.mount('#app');
