import { afterEach, beforeEach, vi } from 'vitest';
import { controllers, forgetControllers, plugIn, routes } from './index.ts';
import { HIDAsync } from './node-hid.ts';

const LIVE_INPUT = 18;
export const pass = (ms: number): Promise<unknown> => vi.advanceTimersByTimeAsync(ms);

/** Sends a request to a route as the control port would. By default, ID is the first controller. */
export function ask(
  request: string,
  body: Record<string, unknown> = {},
  slot = '',
  id = controllers()[0]?.id ?? '',
): unknown {
  const [method, pattern] = request.split(' ');
  const route = routes.find((candidate) => candidate.method === method && candidate.pattern === pattern);
  return route!.handle({ id, slot, body });
}

export const image = (slot: string, id?: string): Buffer => {
  const { bytes } = ask('GET /controllers/ID/image/SLOT', {}, slot, id) as { bytes: string };
  return Buffer.from(bytes, 'hex');
};

/** Opens the controller at this path, and collects its input reports, its replies and its errors. */
export async function listen(path: string) {
  const opening = HIDAsync.open(path);
  await pass(1);
  const handle = await opening;
  const input: Buffer[] = [];
  const replies: Buffer[] = [];
  const errors: unknown[] = [];
  handle.on('data', (report: Buffer) => (report[0] === LIVE_INPUT ? input : replies).push(report));
  handle.on('error', (error) => errors.push(error));
  await pass(1);
  const send = async (...bytes: number[]): Promise<number[] | undefined> => {
    replies.length = 0;
    void handle.write(bytes);
    await pass(10);
    return replies[0] && [...replies[0]];
  };
  return { handle, input, replies, errors, send };
}

export async function open(model = 'V6', mode = 'Wired') {
  const entry = plugIn({ model, mode });
  await pass(100);
  return { entry, ...(await listen(entry.path)) };
}

/** Gives each test a fake clock, which only advances through `pass`, and an empty bench. */
export function useFakeClock(): void {
  beforeEach(() => {
    vi.useFakeTimers();
  });
  afterEach(async () => {
    forgetControllers();
    await pass(200);
    vi.useRealTimers();
  });
}
