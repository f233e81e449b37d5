import { fileURLToPath } from 'node:url';
import vue from '@vitejs/plugin-vue';
import { defineConfig } from 'vitest/config';
import { maxWait } from './tests/support/max-wait.ts';
import { standIns } from './bench/stand-ins.ts';

/** Replaces packages that reach the platform by the bench's stand-ins. Imports of files inside a package stay. */
const alias = Object.entries(standIns).map(([name, file]) => ({
  find: new RegExp(`^${name}$`),
  replacement: fileURLToPath(new URL(file, import.meta.url)),
}));

/** The tests in `tests` that need no running program: they import modules of the main side and the page. */
const withoutProgram = ['tests/{offered-keys,model-settings}.test.ts', 'tests/random-run/*.test.ts'];

export default defineConfig({
  plugins: [vue()],
  resolve: { alias },
  test: {
    expect: { poll: { timeout: maxWait, interval: 20 } },
    silent: 'passed-only',
    // Longer than a single wait, so that a failed test names what it waited for.
    testTimeout: 4 * maxWait,
    hookTimeout: 4 * maxWait,
    projects: [
      {
        extends: true,
        // These tests run in threads, which start faster than processes.
        test: {
          name: 'unit',
          include: ['{src,ui,bench,tools}/**/*.test.ts', ...withoutProgram],
          pool: 'threads',
        },
      },
      {
        extends: true,
        test: {
          name: 'program',
          include: ['tests/**/*.test.ts'],
          exclude: withoutProgram,
          // Without isolation, all test files that run in one process share a browser.
          isolate: false,
          setupFiles: 'tests/support/after-each-file.ts',
        },
      },
    ],
  },
});
