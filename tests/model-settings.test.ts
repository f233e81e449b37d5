import { expect, it, vi } from 'vitest';
import { deepAssign, isPlainObject, type PlainObject } from '#common/plain-data.ts';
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
import type { ProfileMember } from '#ui/core/sections/member.ts';
import { nestedObject, valueAt } from '#ui/core/utils/plain-objects.ts';
import { mappingModels } from '#ui/pages/mapping/mapping-models.ts';
import { rateSettings } from '#ui/pages/overview/report-rates.ts';
import { idleSettings } from '#ui/pages/screen/screen-settings.ts';
import { triggerMember } from '#ui/pages/triggers/trigger-member.ts';
import { triggerModels } from '#ui/pages/triggers/trigger-models.ts';
import { mappingMember } from '#ui/widgets/mapping/key-entry.ts';

vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));

/** The last name in the path of a setting. */
const lastNameOf = (path: string): string => path.split('.').at(-1)!;

/** The profile that a driver makes of an empty controller's memory, and the values that all its resets set together. */
interface ModelSettings {
  profile: PlainObject;
  reset: PlainObject;
}

const emptyImageOf = ({ valueSizes }: { valueSizes: readonly number[] }): number[] =>
  Array(valueSizes.reduce((total, size) => total + size, 0)).fill(0);

const withResets = (profile: PlainObject, resets: RawHidFamily['resets']): ModelSettings => ({
  profile,
  reset: Object.values(resets).reduce((values, reset) => deepAssign(values, reset(profile as Profile)), {}),
});

/** The settings of models that store images. */
const imageSettings = ({ profiles, lights, resets }: RawHidFamily): ModelSettings =>
  withResets(
    { ...profiles.fromBytes(emptyImageOf(profiles)), ...lights.fromBytes(emptyImageOf(lights)) },
    resets,
  );

/** The settings of models that store records. */
function recordSettings<Library>({ slots, resets, commonResets }: NativeModel<Library>): ModelSettings {
  const sections = Object.entries(slots[1]!).map(([name, { field }]) => [
    name,
    field.read(new Uint8ClampedArray(field.size), 0),
  ]);
  return withResets(Object.fromEntries(sections), { ...resets, ...commonResets });
}

const models = {
  V6: imageSettings(familyV6),
  Z9CE: imageSettings(familyZ9CE),
  H5ProCE: imageSettings(familyH5ProCE),
  W4_8K: imageSettings(familyW4_8K),
  Z9Pro: recordSettings(z9Pro),
  Z8MPro: recordSettings(z8MPro),
  Z8M2: recordSettings(z8m2),
  Z9XS: recordSettings(z9xs),
  P6S: recordSettings(p6s),
};

/** The paths of all values in a profile. */
const pathsIn = (value: unknown, path: readonly string[] = []): string[] =>
  isPlainObject(value)
    ? Object.entries(value).flatMap(([name, inner]) => pathsIn(inner, [...path, name]))
    : [path.join('.')];

/**
 * The default values of everything on the page of the lights. If a model stores the lights of all slots together, the
 * page also resets them to these.
 */
function defaultLightsOf(model: keyof typeof models): PlainObject {
  if (model === 'P6S') return {};
  const row = lightModels[model];
  if ('animations' in row) return { Light: defaultLights };
  const defaultsOf = ({ path, defaultValue }: ProfileMember<object>): PlainObject[] =>
    typeof path === 'string'
      ? [nestedObject(path, defaultValue)]
      : ([1, 2, 3, 4, 'Shift'] as const).map((slot) => nestedObject(path(slot), defaultValue));
  return Object.values(row.members).flatMap(defaultsOf).reduce(deepAssign, {});
}

/** The paths of the settings for an idle controller. Only the one with a screen has them. */
const idlePaths = JSON.stringify(idleSettings)
  .match(/(lights|device)\.[^"]+/g)!
  .map((path) => path.replace('lights', 'Light').replace('device', 'GamepadInfo'));

type Name = keyof typeof models;
const names = Object.keys(models) as Name[];

it.each(names)(
  'has a place in the profile for everything that the player can set on the pages of a %s',
  (model) => {
    const { profile, reset } = models[model];
    const keys = [
      ...mappingModels[model].cells.map(({ key }) => mappingMember(key)),
      ...(['Left', 'Right'] as const).map((side) => triggerMember(side, triggerModels[model])),
    ];
    const settingPaths = [...keys, rateSettings[model] ?? []].flat().map(({ path }) => path as string);
    if (model === 'P6S') settingPaths.push(...idlePaths);
    expect(settingPaths.filter((path) => valueAt(profile, path) === undefined)).toEqual([]);
    const paths = pathsIn(profile);
    expect(
      pathsIn([defaultLightsOf(model), reset].reduce(deepAssign, {})).filter((path) => !paths.includes(path)),
    ).toEqual([]);
  },
);

const audio = ['audioEnable', 'audioVolume', 'audioMixer', 'micMute', 'micSensitivity'];
/** Settings of all models with images that no page sets. */
const notOnPages = ['ProfileName', ...audio, 'xinputAbxyChange', 'switchAbxyChange', 'reportRate'];

/**
 * For each model, the last names of the settings that a reset leaves: no page sets them, or they are reset elsewhere.
 */
const notReset: Readonly<Record<Name, readonly string[]>> = {
  V6: [
    ...notOnPages,
    ...['shiftEnable', 'shiftValue', 'dpadDiagonalLockEnable'],
    ...['EffectCount', 'UserEffectIndex', 'ProfileLed', 'ReservedData'],
  ],
  Z9CE: [...notOnPages, 'RaiseWakeUp'],
  H5ProCE: [...notOnPages, 'motionControlPrecision', 'ReportRate'],
  W4_8K: [...notOnPages, 'motionControlPrecision', 'ReportRate', 'DeviceId'],
  Z9Pro: ['fastTrigger', 'outline'],
  Z8MPro: ['outline'],
  Z8M2: [],
  Z9XS: ['type', 'mode', 'fastTrigger'],
  P6S: ['ProfileName', 'language', 'languageDefault'],
};

it.each(names)('resets every setting of a %s that the player can change', (model) => {
  const { profile, reset } = models[model];
  const isResetByPage = 'Animation1' in (profile.Light as object);
  const resetPaths = new Set(
    pathsIn(isResetByPage ? [defaultLightsOf(model), reset].reduce(deepAssign, {}) : reset),
  );
  const leftPaths = pathsIn(profile).filter((path) => !resetPaths.has(path));
  expect(new Set(leftPaths.map(lastNameOf))).toEqual(new Set(notReset[model]));
});

/** The models that can paste profiles. */
const clipboards = [familyZ9CE, familyH5ProCE, familyW4_8K].map(({ clipboard }) => clipboard!);
clipboards.push({ productType: 'P6S', getDefaultProfile });
/** Numbers without a range for all models: the drivers limit them. */
const unlimited = ['audioVolume', 'audioMixer', 'micMute', 'micSensitivity', 'shiftValue', 'activeAxis'];

it.each(clipboards)(
  'limits the numbers in a profile that the player pastes into a $productType',
  ({ productType, getDefaultProfile }) => {
    const profile = getDefaultProfile();
    const isUnlimited = (path: string): boolean =>
      typeof valueAt(profile, path) === 'number' && withinRange(productType, path.split('.'), 1e6) === 1e6;
    const unlimitedPaths = pathsIn(profile).filter(isUnlimited);
    expect(unlimitedPaths.filter((path) => !unlimited.includes(lastNameOf(path)))).toEqual([]);
  },
);
