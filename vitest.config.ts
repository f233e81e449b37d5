import vue from '@vitejs/plugin-vue';
import { defineConfig } from 'vitest/config';
import { aliases, standIns } from './tools/build/stand-ins.ts';

export default defineConfig({
  plugins: [vue()],
  resolve: { alias: aliases(standIns) },
  test: {
    projects: [
      { extends: true, test: { name: 'unit', include: ['{src,ui,bench,tools}/**/*.test.ts'] } },
      {
        extends: true,
        test: {
          name: 'program',
          include: ['tests/**/*.test.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
          maxWorkers: 4,
        },
      },
    ],
  },
});
