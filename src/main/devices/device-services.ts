import { log } from '../support/log.ts';
import { startUsbMonitoring, stopUsbMonitoring } from './hot-plug.ts';

export interface Service {
  name: string;
  start(): void | Promise<void>;
  stop(): void;
}

/** What finds and drives the controllers, in the order in which it starts. */
const deviceServices: readonly Service[] = [
  { name: 'controllers', start: startUsbMonitoring, stop: stopUsbMonitoring },
];

let started: Service[] = [];

/** One that fails, for want of a file perhaps, leaves the others working. */
export async function startServices(services = deviceServices): Promise<void> {
  const run: Service[] = (started = []);
  for (const service of services) {
    // Before its start: one that fails half-way has something to stop, too.
    run.push(service);
    try {
      await service.start();
    } catch (error) {
      log.error('Failed to start', service.name, error);
    }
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
