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

it('starts nothing after a failure, and stops what has begun', async () => {
  calls.length = 0;
  const broken = service('broken', () => Promise.reject(new Error('no library')));
  await expect(startServices([service('first'), broken, service('last')])).rejects.toThrow('no library');
  stopServices();
  stopServices();
  expect(calls).toEqual(['start first', 'start broken', 'stop first', 'stop broken']);
});

it('starts nothing more once the window has closed', async () => {
  calls.length = 0;
  const starting = startServices([service('slow', () => Promise.resolve()), service('late')]);
  stopServices();
  await starting;
  expect(calls).toEqual(['start slow', 'stop slow']);
});
