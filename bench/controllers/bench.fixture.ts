import { afterEach, beforeEach, vi } from 'vitest';
import { controllerRoutes, controllers, forgetControllers, plugIn } from './index.ts';
import { HIDAsync } from './node-hid.ts';

const INPUT_ID = 18;

/** Lets time pass on the fake clock, which otherwise stands still. */
export const passTime = (ms: number): Promise<unknown> => vi.advanceTimersByTimeAsync(ms);

/**
 * Calls a route of the control port by its method and its pattern, such as `POST /controllers/ID/input`. The actual id
 * and slot are passed separately. By default, the first connected controller is asked.
 */
export function ask(
  routeName: string,
  body: Record<string, unknown> = {},
  { id = controllers()[0]?.id ?? '', slot = '' } = {},
): unknown {
  const route = controllerRoutes.find(({ method, pattern }) => `${method} ${pattern}` === routeName);
  return route!.handle({ id, slot, body });
}

export function readImage(slot: string, id?: string): Buffer {
  const { bytes } = ask('GET /controllers/ID/image/SLOT', {}, { id, slot }) as { bytes: string };
  return Buffer.from(bytes, 'hex');
}

/** Opens a controller, and collects its reports. `send` resolves to the first reply to a command, if any. */
export async function openController(path: string) {
  const opening = HIDAsync.open(path);
  // Opening takes a moment on the fake clock.
  await passTime(1);
  const handle = await opening;
  const inputReports: Buffer[] = [];
  const replies: Buffer[] = [];
  const errors: unknown[] = [];
  handle.on('data', (report: Buffer) => (report[0] === INPUT_ID ? inputReports : replies).push(report));
  handle.on('error', (error) => errors.push(error));
  // The handle only starts to read after it has got its first listener.
  await passTime(1);
  const send = async (...bytes: number[]): Promise<number[] | undefined> => {
    replies.length = 0;
    // `write` isn't awaited, as it only resolves while time passes.
    void handle.write(bytes);
    await passTime(10);
    return replies[0] && [...replies[0]];
  };
  return { handle, inputReports, replies, errors, send };
}

/** Plugs in a controller, and opens it. `entry` describes the controller as the control port does. */
export async function plugInAndOpen(model = 'V6', mode = 'Wired') {
  const entry = plugIn({ model, mode });
  await passTime(100);
  return { entry, ...(await openController(entry.path)) };
}

/** Stops the time in each test, except while it calls `passTime`. After the test, all controllers are unplugged. */
export function useFakeClock(): void {
  beforeEach(() => {
    vi.useFakeTimers();
  });
  afterEach(async () => {
    forgetControllers();
    // Lets the timers run out that the controllers have started.
    await passTime(200);
    vi.useRealTimers();
  });
}
