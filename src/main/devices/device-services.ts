import { log } from '../support/log.ts';

/** A part of the program that finds, serves or updates controllers while the window is open. */
export interface Service {
  /** Names the service in the log. */
  name: string;
  start(): void | Promise<void>;
  stop(): void;
}

/** The services to stop when the window closes. */
let startedServices: readonly Service[] = [];

/** Starts all services at once. If one fails, such as because a file is missing, the others still work. */
export function startServices(services: readonly Service[]): void {
  startedServices = services;
  for (const { name, start } of services) void runLoggingFailure(name, start);
}

/** Call when the window closes. The services can be started again for the next window. */
export function stopServices(): void {
  for (const { name, stop } of startedServices) void runLoggingFailure(name, stop);
  startedServices = [];
}

/** Starts or stops a service. A failure only goes to the log, so that it can't affect the other services. */
async function runLoggingFailure(name: string, startOrStop: () => void | Promise<void>): Promise<void> {
  try {
    await startOrStop();
  } catch (error) {
    log.error('service failed', name, error);
  }
}
