import type { ContextBridge } from 'electron';

type Callable = (...args: unknown[]) => unknown;

/** Copies a value as Electron does for the page. Throws if it can't be cloned, such as a reactive object. */
function copyAcross(value: unknown): unknown {
  if (typeof value === 'function')
    return (...args: unknown[]) => copyAcross((value as Callable)(...args.map(copyAcross)));
  if (value instanceof Promise) return value.then(copyAcross);
  return Object(value) === value ? structuredClone(value) : value;
}

/** Copies the API of a preload script, which can hold functions and data at any depth. */
function copyApi(api: unknown): unknown {
  if (typeof api !== 'object' || api === null) return copyAcross(api);
  if (Array.isArray(api)) return Object.freeze(api.map(copyApi));
  return Object.freeze(Object.fromEntries(Object.entries(api).map(([key, value]) => [key, copyApi(value)])));
}

/**
 * Gives the page a copy of the preload script's API. As the bench runs this script in the page itself, both would
 * otherwise share the API's objects.
 */
export const contextBridge: Pick<ContextBridge, 'exposeInMainWorld'> = {
  exposeInMainWorld(name, api) {
    if (name in window)
      throw new Error(`Cannot bind an API on top of an existing property on the window object`);
    Object.defineProperty(window, name, { value: copyApi(api), enumerable: true });
  },
};
