import { expect, it } from 'vitest';
import { startServices, stopServices, type Service } from './device-services.ts';

it('starts and stops every service, even if others fail or hang', () => {
  const calls: string[] = [];
  const service = (name: string, start: Service['start']): Service => ({
    name,
    start() {
      calls.push(`start ${name}`);
      return start();
    },
    stop() {
      calls.push(`stop ${name}`);
      throw new Error('not loaded');
    },
  });
  const failing = service('failing', () => Promise.reject(new Error('no library')));
  const slow = service('slow', () => new Promise(() => {}));
  startServices([failing, slow, service('last', () => {})]);
  stopServices();
  stopServices();
  const names = ['failing', 'slow', 'last'];
  expect(calls).toEqual([...names.map((name) => `start ${name}`), ...names.map((name) => `stop ${name}`)]);
});
