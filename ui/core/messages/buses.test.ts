import { expect, it } from 'vitest';
import { Bus } from './buses.ts';

it('calls the newest listener first, and no older ones after one has returned false', () => {
  const called: string[] = [];
  let resultOfB: unknown = true;
  const listen = (name: string, getResult: () => unknown) =>
    Bus.on('SwitchSubMenu', () => {
      called.push(name);
      return getResult();
    });
  const stopListening = [listen('A', () => 0), listen('B', () => resultOfB), listen('C', () => undefined)];
  expect(Bus.emit('SwitchSubMenu', 1)).toBe(true);
  resultOfB = false;
  expect(Bus.emit('SwitchSubMenu', 1)).toBe(false);
  expect(called.join('')).toBe('CBACB');

  stopListening[1]!();
  expect(Bus.emit('SwitchSubMenu', 1)).toBe(true);
  expect(called.join('')).toBe('CBACBCA');
});
