import { log } from '../support/log.ts';
import { startUsbMonitoring, stopUsbMonitoring } from './hot-plug.ts';

export interface Service {
  name: string;
  start(): void | Promise<void>;
  stop(): void;
}

/** What finds and drives the controllers, in the order in which it starts. */
export const deviceServices: readonly Service[] = [
  { name: 'controllers', start: startUsbMonitoring, stop: stopUsbMonitoring },
];

let started: Service[] = [];

/** A service that fails keeps the later ones from starting. */
export async function startServices(services: readonly Service[]): Promise<void> {
  const run: Service[] = (started = []);
  for (const service of services) {
    // Before its start: one that fails half-way has something to stop, too.
    run.push(service);
    await service.start();
    if (started !== run) return;
  }
}

export function stopServices(): void {
  const running = started;
  started = [];
  for (const service of running) {
    try {
      service.stop();
    } catch (error) {
      log.error('Failed to stop', service.name, error);
    }
  }
}
