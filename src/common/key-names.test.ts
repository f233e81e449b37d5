import { expect, it } from 'vitest';
import { KeyNames } from './key-names.ts';

const keys = Object.values(KeyNames.Button);

it('names each key once, and only keyboard and mouse keys with an underscore', () => {
  expect(new Set(keys).size).toBe(195);
  expect(keys.filter((key) => key.includes('_'))).toEqual(keys.filter((key) => /^(KB|MS)_/.test(key)));
  expect(keys.filter((key) => key.startsWith('KB_NUM_'))).toHaveLength(35);
});

it('has members with the names of their keys, except for 20', () => {
  const renamed = Object.entries(KeyNames.Button).filter(([member, key]) => member !== key);
  expect(renamed).toHaveLength(20);
  const { UnderLeft, LSUnderLeft, KB_VOLUP, Mute, KB_MUTE } = KeyNames.Button;
  expect([UnderLeft, LSUnderLeft, KB_VOLUP, Mute, KB_MUTE]).toEqual([
    'DownLeft',
    'LSUnderLeft',
    'KB_NUM_VOL_UP',
    'Mute',
    'KB_NUM_MUTE',
  ]);
});
