import { beforeAll, describe, expect, it } from 'vitest';
import type { ModelName } from '#common/models.ts';
import type { Macro, MacroStep } from '#common/records/profile.ts';
import { i18n } from '#ui/locales/i18n.ts';
import { macroModelOf } from './macro-models.ts';
import { objectionTo, rowsOf, withNewStep, withRow } from './macro-steps.ts';
import { macroText, readMacro } from './macro-text.ts';

beforeAll(() => i18n.use('en_US'));

/** Reads steps like "CRO 100 50": the key, its hold time and its delay. */
const stepsIn = (text: string): MacroStep[] =>
  text
    .split(', ')
    .filter(Boolean)
    .map((step) => {
      const [key = '', hold, delay] = step.split(' ');
      return { key, hold: Number(hold), delay: Number(delay) };
    });
const textOf = (steps: readonly MacroStep[]): string =>
  steps.map(({ key, hold, delay }) => `${key} ${hold} ${delay}`).join(', ');

describe('steps', () => {
  it.each<[ModelName, string, string, string]>([
    ['V6', '', 'CRO', 'CRO 100 100'],
    ['V6', 'CRO 50 0', 'CIR', 'CRO 50 100, CIR 100 100'],
    ['Z8MPro', 'CRO 48 0', 'CIR', 'CRO 48 104, CIR 48 104'],
    ['Z8MPro', '', 'InnerLStickUpLeft', 'InnerLStickUp 104 0, InnerLStickLeft 104 104'],
  ])('on a %s, "%s" and a new step with %s are "%s"', (model, steps, key, expected) => {
    expect(textOf(withNewStep(stepsIn(steps), key, macroModelOf(model)))).toBe(expected);
  });

  const corner = 'InnerLStickLeft 200 0, InnerLStickUp 200 40';
  const model = macroModelOf('Z8MPro');
  it.each<[string, Partial<MacroStep>, string]>([
    [corner, { key: 'CRO' }, 'CRO 200 40'],
    [corner, { key: 'InnerRStickDownRight' }, 'InnerRStickDown 200 0, InnerRStickRight 200 40'],
    [corner, { hold: 80 }, 'InnerLStickUp 80 0, InnerLStickLeft 80 40'],
    ['CRO 80 16', { key: 'InnerLStickUpLeft' }, 'InnerLStickUp 80 0, InnerLStickLeft 80 16'],
  ])('that press a diagonal are edited as one row: "%s" with %j is "%s"', (steps, changes, expected) => {
    const allSteps = [...stepsIn('CIR 8 8'), ...stepsIn(steps)];
    const [, row] = rowsOf(allSteps, model);
    expect(textOf(withRow(allSteps, row!, changes, model))).toBe(`CIR 8 8, ${expected}`);
  });

  it('are two rows if they are not released together', () => {
    expect(rowsOf(stepsIn('InnerLStickLeft 200 0, InnerLStickUp 208 0'), model)).toHaveLength(2);
  });

  it('are refused if there are too many, or if the macro is too long', () => {
    const objectionToCopies = (model: ModelName, step: string, count: number) =>
      objectionTo(stepsIn(Array(count).fill(step).join(', ')), macroModelOf(model));
    expect(objectionToCopies('V6', 'CRO 10 10', 31)).toContain('31/30');
    expect(objectionToCopies('Z9XS', 'CRO 10000 6000', 11)).toContain('65535');
    expect(objectionToCopies('Z9XS', 'CRO 5535 6000', 11)).toBeUndefined();
    expect(objectionToCopies('V6', 'CRO 10000 10000', 30)).toBeUndefined();
  });
});

describe('copied macros', () => {
  const macro: Macro = {
    isPressToTrigger: true,
    cycle: true,
    cycleTime: 300,
    steps: stepsIn('CRO 100 150, CIR 80 0'),
  };
  const copied = '[{"key":"CRO","hold":100,"delay":150},{"key":"CIR","hold":80,"delay":300}]';
  const keys = ['CRO', 'CIR'];

  it('contain the loop, except on some models', () => {
    const [V6, Z9Pro] = [macroModelOf('V6'), macroModelOf('Z9Pro')];
    expect(macroText(macro, V6)).toBe(copied);
    expect(readMacro(copied, keys, V6)).toMatchObject({ cycle: true, cycleTime: 300 });
    expect(macroText({ ...macro, cycle: false }, V6)).toContain('"delay":0}]');
    expect(readMacro(macroText(macro, Z9Pro), keys, Z9Pro)).toEqual({ steps: macro.steps });
  });

  it.each<ModelName>(['V6', 'Z8MPro', 'P6S'])('keep a loop without a pause on a %s', (name) => {
    const model = macroModelOf(name);
    const text = macroText({ ...macro, cycleTime: 0 }, model);
    expect(readMacro(text, keys, model)).toMatchObject({ cycle: true, cycleTime: 0 });
    // Older versions copy this delay as 0.
    expect(readMacro(text.replace('0.5', '0'), keys, model)).toMatchObject({ cycle: false, cycleTime: 0 });
  });

  it.each<[ModelName, string, string]>([
    ['V6', '"250" 12.7', 'CRO 250 12'],
    ['V6', '5 null', 'CRO 5 0'],
    ['Z8MPro', '100 4', 'CRO 104 8'],
    ['Z8MPro', '10000 3', 'CRO 10000 0'],
    ['Z8M2', '2 10', 'CRO 4 12'],
    ['Z8M2', '102 6', 'CRO 102 8'],
  ])('get times that a %s can store: %s is "%s"', (model, times, expected) => {
    const [hold, delay] = times.split(' ');
    const macro = readMacro(`[{"delay":${delay},"key":"CRO","hold":${hold}}]`, keys, macroModelOf(model));
    expect(typeof macro === 'string' ? macro : textOf(macro.steps)).toBe(expected);
  });

  const step = (changes: object): string => JSON.stringify([{ key: 'CRO', hold: 1, delay: 1, ...changes }]);
  it.each([
    '',
    'CRO',
    '[]',
    '{"length":1}',
    '[null]',
    '[{"key":"CRO","hold":1}]',
    step({ more: 1 }),
    step({ key: 'FR1' }),
    step({ key: ['CRO'] }),
    step({ hold: 10_001 }),
    step({ hold: 1e21 }),
    step({ hold: '99999x' }),
    step({ hold: -1 }),
    step({ hold: null }),
    step({ delay: 10_001 }),
  ])('are refused with a reason: %s', (text) => {
    expect(readMacro(text, keys, macroModelOf('V6'))).toEqual(expect.any(String));
  });
});
