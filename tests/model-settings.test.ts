import { expect, it, vi } from 'vitest';
import { deepAssign, isRecord, type PlainRecord } from '#common/plain-data.ts';
import type { Profile } from '#common/records/profile.ts';
import { withinRange } from '#main/drivers/clipboard/profile-limits.ts';
import type { RawHidFamily } from '#main/hid/families/family.ts';
import { familyH5ProCE } from '#main/hid/families/h5-pro-ce.ts';
import { familyV6 } from '#main/hid/families/v6.ts';
import { familyW4_8K } from '#main/hid/families/w4-8k.ts';
import { familyZ9CE } from '#main/hid/families/z9ce.ts';
import { z8MPro, z9Pro } from '#main/sdk/build1/models.ts';
import { z8m2 } from '#main/sdk/build2/z8m2.ts';
import { z9xs } from '#main/sdk/build2/z9xs.ts';
import type { NativeModel } from '#main/sdk/native-model.ts';
import { p6s } from '#main/sdk/p6s/model.ts';
import { getDefaultProfile } from '#main/sdk/p6s/settings.ts';
import { defaultLights } from '#ui/core/sections/lights/key-frame-lights.ts';
import { lightModels } from '#ui/core/sections/lights/light-models.ts';
import type { Member } from '#ui/core/sections/member.ts';
import { placedAt, valueAt } from '#ui/core/utils/plain-records.ts';
import { mappingModels } from '#ui/pages/mapping/mapping-models.ts';
import { reportRates } from '#ui/pages/overview/report-rates.ts';
import { restSettings } from '#ui/pages/screen/screen-settings.ts';
import { triggerMember } from '#ui/pages/triggers/trigger-member.ts';
import { triggerModels } from '#ui/pages/triggers/trigger-models.ts';
import { mappingOf } from '#ui/widgets/mapping/key-entry.ts';

vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));

const lastOf = (way: string): string => way.split('.').at(-1)!;

/** What a driver makes of a controller's memory, and what it sets back. */
interface Held {
  profile: PlainRecord;
  reset: PlainRecord;
}

const emptyOf = ({ parts }: { parts: readonly number[] }): number[] =>
  Array(parts.reduce((size, part) => size + part, 0)).fill(0);

const heldWith = (profile: PlainRecord, resets: RawHidFamily['resets']): Held => ({
  profile,
  reset: Object.values(resets).reduce((all, reset) => deepAssign(all, reset(profile as Profile)), {}),
});

const images = ({ profiles, lights, resets }: RawHidFamily): Held =>
  heldWith({ ...profiles.fromBytes(emptyOf(profiles)), ...lights.fromBytes(emptyOf(lights)) }, resets);

function records<Library>({ slots, resets, commonResets }: NativeModel<Library>): Held {
  const sections = Object.entries(slots[1]!).map(([name, { field }]) => [
    name,
    field.read(new Uint8ClampedArray(field.size), 0),
  ]);
  return heldWith(Object.fromEntries(sections), { ...resets, ...commonResets });
}

const models = {
  V6: images(familyV6),
  Z9CE: images(familyZ9CE),
  H5ProCE: images(familyH5ProCE),
  W4_8K: images(familyW4_8K),
  Z9Pro: records(z9Pro),
  Z8MPro: records(z8MPro),
  Z8M2: records(z8m2),
  Z9XS: records(z9xs),
  P6S: records(p6s),
};

const waysIn = (value: unknown, way: readonly string[] = []): string[] =>
  isRecord(value)
    ? Object.entries(value).flatMap(([name, inner]) => waysIn(inner, [...way, name]))
    : [way.join('.')];

/** All that the lights' page shows. Where the lights of all slots are kept together, it also sets them back. */
function lightsOf(model: keyof typeof models): PlainRecord {
  if (model === 'P6S') return {};
  const row = lightModels[model];
  if ('animations' in row) return { Light: defaultLights };
  const placed = ({ at, otherwise }: Member<object>): PlainRecord[] =>
    typeof at === 'string'
      ? [placedAt(at, otherwise)]
      : ([1, 2, 3, 4, 'Shift'] as const).map((slot) => placedAt(at(slot), otherwise));
  return Object.values(row.members).flatMap(placed).reduce(deepAssign, {});
}

/** To what the only controller with a screen does at rest. */
const waysAtRest = JSON.stringify(restSettings)
  .match(/(lights|device)\.[^"]+/g)!
  .map((way) => way.replace('lights', 'Light').replace('device', 'GamepadInfo'));

type Name = keyof typeof models;
const names = Object.keys(models) as Name[];

it.each(names)('finds what the pages of a %s set in its profile', (model) => {
  const { profile, reset } = models[model];
  const keys = [
    ...mappingModels[model].cells.map(({ key }) => mappingOf(key)),
    ...(['Left', 'Right'] as const).map((side) => triggerMember(side, triggerModels[model])),
  ];
  const set = [...keys, reportRates[model] ?? []].flat().map(({ at }) => at as string);
  if (model === 'P6S') set.push(...waysAtRest);
  expect(set.filter((way) => valueAt(profile, way) === undefined)).toEqual([]);
  const ways = waysIn(profile);
  expect(
    waysIn([lightsOf(model), reset].reduce(deepAssign, {})).filter((way) => !ways.includes(way)),
  ).toEqual([]);
});

const audio = ['audioEnable', 'audioVolume', 'audioMixer', 'micMute', 'micSensitivity'];
const inImages = ['ProfileName', ...audio, 'xinputAbxyChange', 'switchAbxyChange', 'reportRate'];

/** By its last name: what no page sets, and what is set back in another way. */
const leftAlone: Readonly<Record<Name, readonly string[]>> = {
  V6: [
    ...inImages,
    ...['shiftEnable', 'shiftValue', 'dpadDiagonalLockEnable'],
    ...['EffectCount', 'UserEffectIndex', 'ProfileLed', 'ReservedData'],
  ],
  Z9CE: [...inImages, 'RaiseWakeUp'],
  H5ProCE: [...inImages, 'motionControlPrecision', 'ReportRate'],
  W4_8K: [...inImages, 'motionControlPrecision', 'ReportRate', 'DeviceId'],
  Z9Pro: ['fastTrigger', 'outline'],
  Z8MPro: ['outline'],
  Z8M2: [],
  Z9XS: ['type', 'mode', 'fastTrigger'],
  P6S: ['ProfileName', 'language', 'languageDefault'],
};

it.each(names)('sets back every other setting of a %s', (model) => {
  const { profile, reset } = models[model];
  const isByPage = 'Animation1' in (profile.Light as object);
  const back = new Set(waysIn(isByPage ? [lightsOf(model), reset].reduce(deepAssign, {}) : reset));
  const left = waysIn(profile).filter((way) => !back.has(way));
  expect(new Set(left.map(lastOf))).toEqual(new Set(leftAlone[model]));
});

const formats = [familyZ9CE, familyH5ProCE, familyW4_8K].map(({ clipboard }) => clipboard!);
formats.push({ productType: 'P6S', getDefaultProfile });
/** The drivers know how far these go. */
const unlimited = ['audioVolume', 'audioMixer', 'micMute', 'micSensitivity', 'shiftValue', 'activeAxis'];

it.each(formats)(
  'limits the numbers that are pasted into a $productType',
  ({ productType, getDefaultProfile }) => {
    const profile = getDefaultProfile();
    const isUnlimited = (way: string): boolean =>
      typeof valueAt(profile, way) === 'number' && withinRange(productType, way.split('.'), 1e6) === 1e6;
    const left = waysIn(profile).filter(isUnlimited);
    expect(left.filter((way) => !unlimited.includes(lastOf(way)))).toEqual([]);
  },
);
