import { onRequest } from './page-channel.ts';
import { pageLog } from '../support/log.ts';

const LEVELS = ['debug', 'info', 'warn', 'error'] as const;

/** Adds what the page logs to the program's log. Call once. */
export const receivePageLog = (): void =>
  onRequest('LogRequest', ({ level, items }) => {
    if (LEVELS.includes(level) && Array.isArray(items)) pageLog[level](...items);
  });
