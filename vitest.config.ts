import { fileURLToPath } from 'node:url';
import vue from '@vitejs/plugin-vue';
import { defineConfig } from 'vitest/config';
import { patience } from './tests/support/patience.ts';
import { standIns } from './bench/stand-ins.ts';

/** Only the packages' bare names, not files inside them. */
const alias = Object.entries(standIns).map(([name, file]) => ({
  find: new RegExp(`^${name}$`),
  replacement: fileURLToPath(new URL(file, import.meta.url)),
}));

/** Tests of both sides that need no running program. */
const bothSides = ['tests/{offered-keys,model-settings}.test.ts', 'tests/random-run/*.test.ts'];

export default defineConfig({
  plugins: [vue()],
  resolve: { alias },
  test: {
    expect: { poll: { timeout: patience, interval: 20 } },
    silent: 'passed-only',
    // Above what a test waits for, so that it tells what did not happen.
    testTimeout: 4 * patience,
    hookTimeout: 4 * patience,
    projects: [
      {
        extends: true,
        // They start with less work than processes.
        test: { name: 'unit', include: ['{src,ui,bench,tools}/**/*.test.ts', ...bothSides], pool: 'threads' },
      },
      {
        extends: true,
        test: {
          name: 'program',
          include: ['tests/**/*.test.ts'],
          exclude: bothSides,
          // The files that one process runs share its browser.
          isolate: false,
          setupFiles: 'tests/support/after-each-file.ts',
        },
      },
    ],
  },
});
