import { expect, it } from 'vitest';
import { startServices, stopServices, type Service } from './device-services.ts';

const calls: string[] = [];
const service = (name: string, start: Service['start'] = () => {}): Service => ({
  name,
  start() {
    calls.push(`start ${name}`);
    return start();
  },
  stop: () => void calls.push(`stop ${name}`),
});

it('starts the others after a failure, and stops what has begun', async () => {
  calls.length = 0;
  const broken = service('broken', () => Promise.reject(new Error('no library')));
  await startServices([broken, service('last')]);
  stopServices();
  stopServices();
  expect(calls).toEqual(['start broken', 'start last', 'stop broken', 'stop last']);
});

it('starts nothing more once the window has closed', async () => {
  calls.length = 0;
  const starting = startServices([service('slow', () => Promise.resolve()), service('late')]);
  stopServices();
  await starting;
  expect(calls).toEqual(['start slow', 'stop slow']);
});
