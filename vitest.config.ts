import vue from '@vitejs/plugin-vue';
import { defineConfig } from 'vitest/config';

export default defineConfig({
  plugins: [vue()],
  test: { include: ['{src,ui,bench,tools}/**/*.test.ts'], environment: 'node' },
});
