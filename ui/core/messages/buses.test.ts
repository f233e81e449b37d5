import { expect, it } from 'vitest';
import { Bus } from './buses.ts';

it('asks the newest listener first, and no older one once it was kept', () => {
  const heard: string[] = [];
  let kept: unknown = true;
  const listen = (name: string, answer: () => unknown) =>
    Bus.on('SwitchSubMenu', () => {
      heard.push(name);
      return answer();
    });
  const stops = [listen('A', () => 0), listen('B', () => kept), listen('C', () => undefined)];
  expect(Bus.emit('SwitchSubMenu', 1)).toBe(true);
  kept = false;
  expect(Bus.emit('SwitchSubMenu', 1)).toBe(false);
  expect(heard.join('')).toBe('CBACB');

  stops[1]!();
  expect(Bus.emit('SwitchSubMenu', 1)).toBe(true);
  expect(heard.join('')).toBe('CBACBCA');
});
