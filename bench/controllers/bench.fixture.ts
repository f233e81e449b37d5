import { afterEach, beforeEach, vi } from 'vitest';
import { controllers, forgetControllers, plugIn, routes } from './index.ts';
import { HIDAsync } from './node-hid.ts';

const LIVE_INPUT = 18;
export const pass = (ms: number): Promise<unknown> => vi.advanceTimersByTimeAsync(ms);

/** Sends a request as the control port would, for the first controller unless another one is named. */
export function ask(
  request: string,
  body: Record<string, unknown> = {},
  slot = '',
  id = controllers()[0]?.id ?? '',
): unknown {
  const [method, pattern] = request.split(' ');
  const route = routes.find((one) => one.method === method && one.pattern === pattern);
  return route!.handle({ id, slot, body });
}

export const image = (slot: string, id?: string): Buffer => {
  const { bytes } = ask('GET /controllers/ID/image/SLOT', {}, slot, id) as { bytes: string };
  return Buffer.from(bytes, 'hex');
};

/** Opens what is plugged in there, and collects all that comes from it. */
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

/** The bench's clock stands still but for the time that a test lets pass. */
export function useBench(): void {
  beforeEach(() => {
    vi.useFakeTimers();
  });
  afterEach(async () => {
    forgetControllers();
    await pass(200);
    vi.useRealTimers();
  });
}
