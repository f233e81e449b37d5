import type { ResolveHook } from 'node:module';

let addresses: Record<string, string> = {};

export const initialize = (standIns: typeof addresses): void => void (addresses = standIns);

/** Gives the program the bench's stand-ins where it asks for the packages that reach the platform. */
export const resolve: ResolveHook = (name, context, next) =>
  Object.hasOwn(addresses, name) ? { url: addresses[name]!, shortCircuit: true } : next(name, context);
