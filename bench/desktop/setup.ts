import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** What the system would tell the program; the bench's arguments fill it in before the program starts. */
export const setup = {
  /** Whether windows are real ones, in the system's Chromium. */
  hasDisplay: false,
  userData: join(tmpdir(), 'velkora-bench'),
  locale: 'en-US',
};
