import type { ResolveHook } from 'node:module';

// Node's module loader calls the functions of this module, which `main.ts` has registered.

/** The addresses of the modules that replace packages, by the names of these packages. */
let replacementUrls: Record<string, string> = {};

/** Node calls this once, with the `data` that `main.ts` has registered. */
export function initialize(urls: typeof replacementUrls): void {
  replacementUrls = urls;
}

/** Node calls this for each import, to find its module. */
export const resolve: ResolveHook = (name, context, next) =>
  Object.hasOwn(replacementUrls, name)
    ? { url: replacementUrls[name]!, shortCircuit: true }
    : next(name, context);
