import { expect, it } from 'vitest';
import { hsvToRgb } from '#common/colours.ts';
import { zonesOf } from '#ui/widgets/pictures/light-zones.ts';
import { applyChanges, valueAt } from '../../utils/plain-objects.ts';
import { steadyColours, type LightModel, type LightValues } from './light-model.ts';
import { lightModels } from './light-models.ts';

const models = Object.fromEntries(
  Object.entries(lightModels).flatMap(([name, row]) => ('animations' in row ? [] : [[name, row]])),
) as Readonly<Record<string, LightModel>>;
const red = (v: number) => hsvToRgb({ h: 0, s: 100, v });
const halfBrightRed = { h: 0, s: 100, v: 50 };

it.each([
  ['Z9Pro', 'rgb4', { light: { mode: 1, brightness: 40 }, color: { panel: halfBrightRed } }, red(40)],
  ['Z8M2', 'home', { color: { home: halfBrightRed } }, red(50)],
  [
    'Z9CE',
    'Panel5',
    { light: { mode: 2, breathingBrightness: 50 }, color: { panel: halfBrightRed } },
    red(25),
  ],
  ['Z9CE', 'Home', { light: { mode: 0 }, color: { home: halfBrightRed } }, red(50)],
  [
    'V7',
    'rgbUpperLeft',
    { light: { mode: 1, globalBrightness: 20 }, color: { upperLeft: halfBrightRed } },
    red(10),
  ],
  ['W4_8K', 'rgbUpperLeft', { light: { mode: 0 }, color: { upperLeft: halfBrightRed } }, red(0)],
  ['W4_8K', 'rgbUpperLeft', { light: { mode: 3 }, color: { upperLeft: halfBrightRed } }, undefined],
  ['H5ProCE', 'rgbLowerLeft', { light: { mode: 1 }, color: { upperRight: halfBrightRed } }, red(50)],
])('knows the colour on the %s of its light %s: %j', (name, lamp, changes, expected) => {
  const { lights, shared } = models[name]!.members;
  const values = {
    lights: applyChanges(lights.defaultValue, changes),
    shared: shared?.defaultValue,
  } as LightValues;
  expect(steadyColours(models[name]!, values)[lamp]).toEqual(expected);
});

it.each(Object.entries(models))(
  'has a default value at each path in the row of the %s',
  (_, { members, ...row }) => {
    const values = { lights: members.lights.defaultValue, shared: members.shared?.defaultValue };
    const paths = JSON.stringify(row).match(/(lights|shared)\.[^"]+/g)!;
    expect(paths.filter((path) => valueAt(values, path) === undefined)).toEqual([]);
  },
);

it('uses the same names for lights as the pictures', () => {
  for (const [name, { tabs }] of Object.entries(models)) {
    const drawnLights = zonesOf(`${name}/`).map((zone) => zone.name);
    for (const { modeLamps, lampsWithoutMode } of tabs)
      expect(drawnLights).toEqual(expect.arrayContaining(Object.keys({ ...modeLamps, ...lampsWithoutMode })));
  }
});
