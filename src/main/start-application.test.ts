import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { app } from 'electron';
import { afterAll, expect, it, vi } from 'vitest';
import { startApplication } from './start-application.ts';
import { flushLogs } from './support/log.ts';

const { folder } = vi.hoisted(() => ({ folder: { path: '' } }));

vi.mock('electron', () => ({
  app: {
    getPath: () => folder.path,
    requestSingleInstanceLock: () => false,
    quit: vi.fn(),
    on: vi.fn(),
    whenReady: vi.fn(),
  },
  crashReporter: { start: vi.fn() },
}));

afterAll(() => rmSync(folder.path, { recursive: true }));

it('ends a second process before it touches what the first one uses', () => {
  folder.path = mkdtempSync(join(tmpdir(), 'second-process-'));
  vi.useFakeTimers({ toFake: ['setInterval', 'setTimeout'] });
  startApplication();
  expect(app.quit).toHaveBeenCalledOnce();
  expect(app.on).not.toHaveBeenCalled();
  expect(app.whenReady).not.toHaveBeenCalled();
  expect(vi.getTimerCount()).toBe(0);
  flushLogs();
  expect(readdirSync(folder.path)).toEqual(['main.log', 'renderer.log']);
  expect(readFileSync(join(folder.path, 'main.log'), 'utf8')).toContain(
    'Another instance is already running',
  );
});
