import type { ContextBridge } from 'electron';

type Callable = (...args: unknown[]) => unknown;

/**
 * Copies a value as Electron does between a preload script and the page. Functions are wrapped. Values that can't be
 * cloned, such as reactive objects, throw at the caller.
 */
function copyAcross(value: unknown): unknown {
  if (typeof value === 'function')
    return (...args: unknown[]) => copyAcross((value as Callable)(...args.map(copyAcross)));
  if (value instanceof Promise) return value.then(copyAcross);
  return Object(value) === value ? structuredClone(value) : value;
}

/** Copies an API object, which may hold functions and data at any depth. */
function copyApi(api: unknown): unknown {
  if (typeof api !== 'object' || api === null) return copyAcross(api);
  if (Array.isArray(api)) return Object.freeze(api.map(copyApi));
  return Object.freeze(Object.fromEntries(Object.entries(api).map(([key, value]) => [key, copyApi(value)])));
}

export const contextBridge: Pick<ContextBridge, 'exposeInMainWorld'> = {
  exposeInMainWorld(name, api) {
    if (name in window)
      throw new Error(`Cannot bind an API on top of an existing property on the window object`);
    Object.defineProperty(window, name, { value: copyApi(api), enumerable: true });
  },
};
