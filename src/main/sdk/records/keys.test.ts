import { describe, expect, it, vi } from 'vitest';
import { describeMapping } from '#common/key-mapping.ts';
import type { KeyMapping, Macro, MacroStep } from '#common/records/profile.ts';
import { log } from '../../support/log.ts';
import { keyRulesBuild1 } from '../build1/sections.ts';
import { keyRulesBuild2 } from '../build2/sections.ts';
import { keyRulesP6S } from '../p6s/sections.ts';
import { keyCodes } from './key-codes.ts';
import { keyField, type KeyRules } from './keys.ts';
import { hiddenMacro, macroRecords } from './macro.ts';

const hex = (bytes: Iterable<number>): string => Buffer.from([...bytes]).toString('hex');
const rules: Record<string, KeyRules> = { V1: keyRulesBuild1(1), V2: keyRulesBuild2, P6S: keyRulesP6S };

/** Maps the key FL1. Returns its record, and the key as it is read from this record. */
function storeMapping(build: string, change: Partial<KeyMapping>): [record: string, key: KeyMapping] {
  const field = keyField('FL1', rules[build]!);
  const image = new Uint8ClampedArray(field.size);
  const key = { turbo: 0, toggleOnPress: false, mapKeys: [], keyType: 'Mapped', keyName: '' } as const;
  field.write(image, 0, { key: { ...key, mapKeys: [], ...change } });
  return [hex(image), field.read(image, 0).key];
}

describe('a mapping', () => {
  it.each([
    ['V1', ['KB_LCTRL', 'KB_C'], '02020106000000000000', 'More'],
    ['V2', ['KB_A', 'KB_LSHIFT'], '02020204000000000000', 'More'],
    ['V2', ['MS_LEFT_CLICK'], '03040000000100000000', 'MS_LEFT_CLICK'],
    ['V1', ['KB_LCTRL', 'MS_WHEEL_DOWN'], '020201ff000000000000', 'More'],
    ['V1', ['MS_WHEEL_UP', 'MS_WHEEL_DOWN'], '03040000800000000000', 'More'],
    ['V2', ['KB_NUM_PLAY'], '04040000001000000000', 'KB_NUM_PLAY'],
    ['V1', ['CIR'], '01010000000000000000', 'CIR'],
    ['V1', ['NC'], '00000000000000000000', 'NC'],
  ])('of %s to %j', (build, mapKeys, stored, keyName) => {
    const [record, key] = storeMapping(build, { mapKeys });
    expect(record.slice(22)).toBe(stored);
    expect(key).toMatchObject({ keyName, mapKeys: expect.arrayContaining(mapKeys) });
  });

  it.each([
    [['CRO', 'KB_A'], '02010102040000', 'More'],
    [['Shift'], '01040100000000', 'Shift'],
    [['CRO', 'Shift'], '02010104000000', 'More'],
    [['MS_WHEEL_DOWN'], '0103ff00000000', 'MS_WHEEL_DOWN'],
    [['KB_NUM_VOL_UP'], '0105e900000000', 'KB_NUM_VOL_UP'],
    [['NC'], '0101ff00000000', 'NC'],
    [['CIR', 'CRO', 'TRI', 'SQU'], '03010001010102', 'More'],
  ])('of P6S to %j', (mapKeys, stored, keyName) => {
    const [record, key] = storeMapping('P6S', { mapKeys, toggleOnPress: true, turbo: 45 });
    expect(record).toBe(`00${stored}1e01`);
    expect(key).toMatchObject({ keyName, mapKeys: mapKeys.slice(0, 3), toggleOnPress: true, turbo: 30 });
  });

  it('can be missing, so that the key keeps its own function', () => {
    const stored = Object.keys(rules).map((build) => storeMapping(build, { keyType: 'Self' }));
    expect(stored.map(([record]) => record.slice(-20))).toEqual([
      '01012400000000000000',
      '01012400000000000000',
      '00000000000000000000',
    ]);
    for (const [, key] of stored) expect(key).toMatchObject({ keyType: 'Self', keyName: '' });
  });

  it('stores a turbo as the controller wants it', () => {
    const turbos = [0, 1, 5, 12, 20].map((turbo) => storeMapping('V1', { turbo }));
    expect(turbos.map(([record]) => record.slice(18, 22))).toEqual(['0000', '0000', '0105', '020c', '0314']);
    expect(turbos.map(([, key]) => key.turbo)).toEqual([0, 0, 5, 12, 20]);
    expect(storeMapping('V2', { turbo: 12 })[0].slice(18, 22)).toBe('0c0c');
    // A new controller stores a speed although the turbo is off.
    const newKey = keyField('FL1', keyRulesBuild2).read(new Uint8ClampedArray(21).with(10, 1), 0);
    expect(newKey.key.turbo).toBe(0);
  });

  it('leaves out a key without a code, and logs that', () => {
    const warn = vi.spyOn(log, 'warn').mockReturnValue();
    expect(storeMapping('V2', { mapKeys: ['PS', 'CRO'] })[0].slice(22)).toBe('01010100000000000000');
    expect(storeMapping('P6S', { mapKeys: ['PS', 'CRO'] })[0]).toBe('00010101000000000000');
    expect(warn).toHaveBeenCalledWith('key without a code left out', 'PS');
    warn.mockRestore();
  });

  it('is refused with more keys than its record has room for', () => {
    const letters = [...'ABCDEFGH'].map((letter) => `KB_${letter}`);
    expect(() => storeMapping('V2', { mapKeys: letters })).toThrow('More keys');
  });
});

const step = (key: string, hold: number, delay: number): MacroStep => ({ key, hold, delay });

/** Gives FL1 a macro. Returns the records that are sent for it, and the macro as it is read from the key's image. */
function storeMacro({ macro: rules }: KeyRules, macro: Partial<Macro>): [records: string[], macro?: Macro] {
  const field = keyField('FL1', { ...keyRulesBuild2, macro: rules }, 12);
  const image = new Uint8ClampedArray(field.size);
  const value = { isPressToTrigger: false, cycle: false, cycleTime: 0, steps: [], ...macro };
  const key = { turbo: 0, toggleOnPress: false, mapKeys: [], keyType: 'Macro', keyName: 'Macro' } as const;
  field.write(image, 0, { key: { ...key, mapKeys: [] }, macro: value });
  const records = macroRecords(keyCodes.build2.code('FL1')!, Uint8Array.from(image.subarray(21)), rules);
  return [records.map(hex), field.read(image, 0).macro];
}

describe('a macro', () => {
  it('is cleared first, and its rounds are counted in ten milliseconds', () => {
    const steps = [step('CRO', 100, 200), step('CIR', 50, 0)];
    const [records, macro] = storeMacro(keyRulesBuild2, { cycle: true, cycleTime: 305, steps });
    expect(records).toEqual([
      `24ff01${'00'.repeat(13)}`,
      '24000101001f01010100000000000064',
      '24010101001f01010000000000c800fa',
    ]);
    expect(macro).toEqual({ isPressToTrigger: false, cycle: true, cycleTime: 310, steps });
  });

  it('has times in the units of its controller', () => {
    const steps = [step('CRO', 96, 200), step('TRI', 48, 0)];
    const [records, macro] = storeMacro(keyRulesBuild1(8), { steps, isPressToTrigger: true });
    expect(records.map((record) => record.slice(4, 6))).toEqual(['00', '02', '02']);
    expect(records.slice(1).map((record) => record.slice(24))).toEqual(['0000000c', '0019001f']);
    expect(macro).toMatchObject({ steps, isPressToTrigger: true });
  });

  it('stores stick directions by either of their names, and keeps its timing when it leaves out an unknown key', () => {
    const warn = vi.spyOn(log, 'warn').mockReturnValue();
    const steps = [step('LSUp', 10, 20), step('PS', 10, 30), step('RSUnderLeft', 10, 0)];
    expect(storeMacro(keyRulesBuild2, { steps })[1]?.steps).toEqual([
      step('InnerLStickUp', 10, 50),
      step('InnerRStickDownLeft', 10, 0),
    ]);
    warn.mockRestore();
  });

  it('is refused when it is too long, with the longest duration in the message', () => {
    const long = [step('CRO', 10, 65_530), step('CRO', 10, 0)];
    expect(() => storeMacro(keyRulesBuild2, { steps: long })).toThrow("can't be longer than 65.535 seconds");
    expect(storeMacro(keyRulesBuild1(8), { steps: long })[0]).toHaveLength(3);
  });

  const mappedToCRO = `${'00'.repeat(11)}010101${'00'.repeat(7)}`;
  it.each([
    ['V1', mappedToCRO, 'Mapped', ['NC']],
    ['V1', mappedToCRO, 'Mapped', []],
    ['V2', mappedToCRO, 'Macro', ['CRO']],
    ['P6S', '24010101000000000000', 'Macro', []],
  ])(
    'of %s that is stored beside a mapping does not come back with the next mapping',
    (build, mapping, type, mapKeys) => {
      const field = keyField('FL1', rules[build]!, 1);
      const image = Uint8ClampedArray.from(Buffer.from(`${mapping}2400010000000101010000000000000a`, 'hex'));
      const { key, macro } = field.read(image, 0);
      expect(key.keyType).toBe(type);
      const edit = { key: { ...key, ...describeMapping(mapKeys) }, macro: { ...macro!, steps: [] } };
      field.write(image, 0, edit);
      expect(field.read(image, 0).macro?.steps).toEqual([]);
      expect(hex(image.subarray(-14))).toMatch(/^0[01]0*$/);
    },
  );

  it('is cleared without having been read when the mapping that hid it is removed', () => {
    const field = keyField('FL1', keyRulesBuild1(8), 1);
    const image = Uint8ClampedArray.from([...Buffer.from(mappedToCRO, 'hex'), ...hiddenMacro(1)]);
    const { key, macro } = field.read(image, 0);
    expect(macro?.steps).toEqual([]);
    field.write(image, 0, { key: { ...key, turbo: 5 }, macro });
    expect([...image.subarray(21)]).toEqual([...hiddenMacro(1)]);
    field.write(image, 0, { key: { ...key, ...describeMapping(['NC']) }, macro });
    expect([...image.subarray(21)]).toEqual(Array(16).fill(0));
  });

  it('is deleted by a mapping that hides it', () => {
    const field = keyField('FL1', keyRulesBuild1(8), 1);
    const image = new Uint8ClampedArray(field.size);
    const { key, macro } = field.read(image, 0);
    const playing = { ...macro!, steps: [step('CRO', 100, 0)] };
    field.write(image, 0, { key, macro: playing });
    field.write(image, 0, { key: { ...key, ...describeMapping(['CIR']) }, macro: playing });
    expect(hex(image.subarray(-14))).toMatch(/^0[01]0*$/);

    // The mapping has arrived although its answer got lost, so it hides the macro already.
    for (const mapping of [describeMapping(['CIR']), key]) {
      const late = Uint8ClampedArray.from([...Array<number>(21).fill(0), ...hiddenMacro(1)]);
      field.write(late, 0, { key: { ...key, ...mapping }, macro });
      expect([...late.subarray(21)]).toEqual(Array(16).fill(0));
    }
  });
});
