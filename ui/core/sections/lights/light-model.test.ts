import { expect, it } from 'vitest';
import { hsvToRgb } from '#common/colours.ts';
import { zonesOf } from '#ui/widgets/pictures/light-zones.ts';
import { merged, valueAt } from '../../utils/plain-records.ts';
import { setColours, type LightModel, type LightValues } from './light-model.ts';
import { lightModels } from './light-models.ts';

const models = Object.fromEntries(
  Object.entries(lightModels).flatMap(([name, row]) => ('animations' in row ? [] : [[name, row]])),
) as Readonly<Record<string, LightModel>>;
const red = (v: number) => hsvToRgb({ h: 0, s: 100, v });
const colour = { h: 0, s: 100, v: 50 };

it.each([
  ['Z9Pro', 'rgb4', { light: { mode: 1, brightness: 40 }, color: { panel: colour } }, red(40)],
  ['Z8M2', 'home', { color: { home: colour } }, red(50)],
  ['Z9CE', 'Panel5', { light: { mode: 2, breathingBrightness: 50 }, color: { panel: colour } }, red(25)],
  ['Z9CE', 'Home', { light: { mode: 0 }, color: { home: colour } }, red(50)],
  ['V7', 'rgbUpperLeft', { light: { mode: 1, globalBrightness: 20 }, color: { upperLeft: colour } }, red(10)],
  ['W4_8K', 'rgbUpperLeft', { light: { mode: 0 }, color: { upperLeft: colour } }, red(0)],
  ['W4_8K', 'rgbUpperLeft', { light: { mode: 3 }, color: { upperLeft: colour } }, undefined],
  ['H5ProCE', 'rgbLowerLeft', { light: { mode: 1 }, color: { upperRight: colour } }, red(50)],
])('shows on the %s what its light %s will do: %j', (name, lamp, set, shown) => {
  const { lights, device } = models[name]!.members;
  const values = { lights: merged(lights.otherwise, set), device: device?.otherwise } as LightValues;
  expect(setColours(models[name]!, values)[lamp]).toEqual(shown);
});

it.each(Object.entries(models))(
  'has a value for all that the lights of a %s lead to',
  (_, { members, ...row }) => {
    const values = { lights: members.lights.otherwise, device: members.device?.otherwise };
    const ways = JSON.stringify(row).match(/(lights|device)\.[^"]+/g)!;
    expect(ways.filter((way) => valueAt(values, way) === undefined)).toEqual([]);
  },
);

it('names the lights as the pictures do', () => {
  for (const [name, { tabs }] of Object.entries(models)) {
    const drawn = zonesOf(`${name}/`).map((zone) => zone.name);
    for (const { lamps, steadyLamps } of tabs)
      expect(drawn).toEqual(expect.arrayContaining(Object.keys({ ...lamps, ...steadyLamps })));
  }
});
