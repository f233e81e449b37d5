import vue from '@vitejs/plugin-vue';
import { defineConfig } from 'vitest/config';
import { patience } from './tests/support/patience.ts';
import { aliases, standIns } from './tools/build/stand-ins.ts';

export default defineConfig({
  plugins: [vue()],
  resolve: { alias: aliases(standIns) },
  test: {
    expect: { poll: { timeout: patience, interval: 20 } },
    silent: 'passed-only',
    // Above what a test waits for, so that it tells what did not happen.
    testTimeout: 3 * patience,
    hookTimeout: 3 * patience,
    projects: [
      { extends: true, test: { name: 'unit', include: ['{src,ui,bench,tools}/**/*.test.ts'] } },
      { extends: true, test: { name: 'program', include: ['tests/**/*.test.ts'], maxWorkers: 4 } },
    ],
  },
});
