import { expect, it } from 'vitest';
import { convertBCDToVersionStr, hasUpdate } from './versions.ts';

it.each([
  ['1.1.3', '1.1.10', true],
  ['1.1.10', '1.1.3', false],
  ['1.2', '1.2.0', false],
  ['1.2', '1.2.1', true],
  ['0250917', '0250917A', true],
  ['1.0Z', '1.0a', true],
  ['1.9A', '1.10', true],
  ['', '1.0', false],
  // Versions that controllers report, and those of packages for them.
  ['1180', '118a', true],
  ['118a', '1180', false],
  ['117f', '1180', true],
  ['27a0', '2800', true],
  ['0250917B', '0250917A', false],
  ['0250916F', '0250917A', true],
  ['405', '4041', true],
  ['4041', '405', false],
  ['118a', '0.0.1', false],
  ['1.0', undefined, false],
  ['v1.0', '2.0', false],
  ['1.0', '2.0-beta', false],
])('hasUpdate: %s to %s is %s', (current, candidate, expected) => {
  expect(hasUpdate(current, candidate)).toBe(expected);
});

it('reads USB release numbers', () => {
  expect([0x0100, 0x1234, 0x12].map(convertBCDToVersionStr)).toEqual(['1.0.0', '1.2.3', '1.2.']);
});
