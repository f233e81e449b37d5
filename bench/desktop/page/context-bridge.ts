import type { ContextBridge } from 'electron';

type Callable = (...args: unknown[]) => unknown;

/**
 * What goes from one side to the other is copied, functions are called across, and what cannot be copied
 * (a reactive object, say) fails at the caller.
 */
function pass(value: unknown): unknown {
  if (typeof value === 'function')
    return (...args: unknown[]) => pass((value as Callable)(...args.map(pass)));
  if (value instanceof Promise) return value.then(pass);
  return Object(value) === value ? structuredClone(value) : value;
}

/** The offered object itself may mix functions and data at any depth. */
function offer(api: unknown): unknown {
  if (typeof api !== 'object' || api === null) return pass(api);
  if (Array.isArray(api)) return Object.freeze(api.map(offer));
  return Object.freeze(Object.fromEntries(Object.entries(api).map(([key, value]) => [key, offer(value)])));
}

export const contextBridge: Pick<ContextBridge, 'exposeInMainWorld'> = {
  exposeInMainWorld(name, api) {
    if (name in window)
      throw new Error(`Cannot bind an API on top of an existing property on the window object`);
    Object.defineProperty(window, name, { value: offer(api), enumerable: true });
  },
};
