import { log } from '../support/log.ts';

/** A part of the program that serves controllers while the window is open, such as a native library. */
export interface Service {
  /** For the log. */
  name: string;
  start(): void | Promise<void>;
  stop(): void;
}

let started: readonly Service[] = [];

/** Starts all services at once. If one fails, such as for want of a file, the others still work. */
export function startServices(services: readonly Service[]): void {
  started = services;
  for (const { name, start } of services) void runStep(name, start);
}

export function stopServices(): void {
  for (const { name, stop } of started) void runStep(name, stop);
  started = [];
}

async function runStep(name: string, step: () => void | Promise<void>): Promise<void> {
  try {
    await step();
  } catch (error) {
    log.error('service failed', name, error);
  }
}
