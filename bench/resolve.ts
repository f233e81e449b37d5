import type { ResolveHook } from 'node:module';

/** The URLs of the stand-ins, by the names of the packages that they replace. */
let standInUrls: Record<string, string> = {};

export const initialize = (urls: typeof standInUrls): void => void (standInUrls = urls);

/** Replaces the packages that reach the platform by the bench's stand-ins when the program imports them. */
export const resolve: ResolveHook = (name, context, next) =>
  Object.hasOwn(standInUrls, name) ? { url: standInUrls[name]!, shortCircuit: true } : next(name, context);
