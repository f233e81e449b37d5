import { log } from '../support/log.ts';

export interface Service {
  name: string;
  start(): void | Promise<void>;
  stop(): void;
}

let started: readonly Service[] = [];

/** None waits for another, and one that fails, for want of a file perhaps, leaves the others working. */
export function startServices(services: readonly Service[]): void {
  started = services;
  for (const { name, start } of services) void run(name, start);
}

export function stopServices(): void {
  for (const { name, stop } of started) void run(name, stop);
  started = [];
}

async function run(name: string, step: () => void | Promise<void>): Promise<void> {
  try {
    await step();
  } catch (error) {
    log.error('service failed', name, error);
  }
}
