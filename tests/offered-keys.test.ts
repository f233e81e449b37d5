import { expect, it, vi } from 'vitest';
import { describeMapping } from '#common/key-mapping.ts';
import { KeyNames } from '#common/key-names.ts';
import type { DeviceConfig } from '#common/records/device.ts';
import type { KeyProfile, Profile } from '#common/records/profile.ts';
import type { Field } from '#main/drivers/encoding/fields.ts';
import { modelTable } from '#main/devices/catalogue/model-table.ts';
import { profileResolverH5ProCE } from '#main/hid/families/h5-pro-ce.ts';
import { profileResolverV6 } from '#main/hid/families/v6.ts';
import { profileResolverW4_8K } from '#main/hid/families/w4-8k.ts';
import { profileResolverZ9CE } from '#main/hid/families/z9ce.ts';
import { protocols } from '#main/hid/protocol/protocol.ts';
import { keyRulesV1, sectionsV1 } from '#main/sdk/build1/sections.ts';
import { keyRulesV2 } from '#main/sdk/build2/sections.ts';
import { keyRulesP6S, slotSectionsP6S } from '#main/sdk/p6s/sections.ts';
import { keyField, type KeyRules } from '#main/sdk/records/keys.ts';
import { dialogModels } from '#ui/widgets/mapping/dialog-models.ts';
import { pastedKeys, stepKeys, stickDirections, targetsOf } from '#ui/widgets/mapping/offered-keys.ts';
import { macroModelOf } from '#ui/widgets/mapping/macro-models.ts';
import { withNewStep } from '#ui/widgets/mapping/macro-steps.ts';
import { kindOf, type KeyKind } from '#ui/widgets/keys/key-kinds.ts';
import { keyboard, numPad } from '#ui/widgets/keys/key-pads.ts';
import { wheelKeys } from '#ui/widgets/keys/wheel-keys.ts';

const device = vi.hoisted(() => ({}) as DeviceConfig);
vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));
vi.mock('#ui/core/store/device-features.ts', () => ({ getDeviceConfig: () => device }));

/** What a controller makes of a key's entry. */
type Store = (key: string, entry: Partial<KeyProfile>) => KeyProfile;

const images =
  (family: keyof typeof protocols, profiles: typeof profileResolverV6): Store =>
  (key, entry) => {
    const empty = Array(protocols[family].EveryPacketLength).fill(0);
    const image = profiles.fromModel({ KeyProfiles: { [key]: entry } } as Partial<Profile>, empty);
    return profiles.fromBytes(image).KeyProfiles![key]!;
  };
const records =
  (rules: KeyRules): Store =>
  (key, entry) => {
    const field = keyField(key, rules, key === 'FL1' ? 32 : 0);
    const image = new Uint8ClampedArray(field.size);
    field.write(image, 0, { ...field.read(image, 0), ...entry });
    return field.read(image, 0);
  };

const stores = {
  V6: images('V6', profileResolverV6),
  Z9CE: images('Z9CE', profileResolverZ9CE),
  H5ProCE: images('H5ProCE', profileResolverH5ProCE),
  W4_8K: images('W4_8K', profileResolverW4_8K),
  Z9Pro: records(keyRulesV1(1)),
  Z8MPro: records(keyRulesV1(8)),
  Z8M2: records(keyRulesV2),
  Z9XS: records(keyRulesV2),
  P6S: records(keyRulesP6S),
};

/** What a controller makes of a key for the left stick's upper direction. */
type StoreDirection = (key: string) => string;

const wheel = (up: string) => ({ Left: { advanceMap: { outputType: 3, wheelMapping: { up } } } });
const directionIn = ({ Left }: { Left: { advanceMap: { wheelMapping: { up?: string } } } }): string =>
  Left.advanceMap.wheelMapping.up!;

const wheelImages =
  (family: keyof typeof protocols, profiles: typeof profileResolverV6): StoreDirection =>
  (key) => {
    const empty = Array(protocols[family].EveryPacketLength).fill(0);
    const image = profiles.fromModel({ Sticks: wheel(key) } as unknown as Partial<Profile>, empty);
    return directionIn(profiles.fromBytes(image).Sticks!);
  };
const wheelRecords =
  ({ field }: { field: Field<Parameters<typeof directionIn>[0]> }): StoreDirection =>
  (key) => {
    const image = new Uint8ClampedArray(field.size);
    field.write(image, 0, wheel(key));
    return directionIn(field.read(image, 0));
  };

/** By model with such sticks. */
const wheels = {
  V6: wheelImages('V6', profileResolverV6),
  Z9CE: wheelImages('Z9CE', profileResolverZ9CE),
  H5ProCE: wheelImages('H5ProCE', profileResolverH5ProCE),
  W4_8K: wheelImages('W4_8K', profileResolverW4_8K),
  Z8MPro: wheelRecords(sectionsV1({ macroSteps: 32, unit: 8 }).Sticks as never),
  P6S: wheelRecords(slotSectionsP6S.Sticks as never),
};

const padKeys = ({ keys }: typeof keyboard): string[] => keys.flatMap(({ name }) => name ?? []);
const pickers: Readonly<Record<KeyKind, () => string[]>> = {
  Mouse: () => Object.values(KeyNames.Button).filter((key) => kindOf(key) === 'Mouse'),
  Keyboard: () => padKeys(keyboard),
  Numpad: () => padKeys(numPad),
  Buttons: () => [...targetsOf('L1'), ...stickDirections()],
};

const setDevice = (model: string): void =>
  void Object.assign(
    device,
    { SpecialMapping: undefined, MacorMappingList: undefined, productType: model },
    modelTable.find((entry) => entry.ProductType === model),
  );

it.each(Object.entries(wheels))('offers no direction that a %s would not store', (model, store) => {
  setDevice(model);
  expect(wheelKeys()).not.toHaveLength(0);
  expect(wheelKeys().map(store)).toEqual(wheelKeys());
});

it.each(Object.entries(stores))('offers nothing that a %s would not store', (name, store) => {
  const model = name as keyof typeof stores;
  setDevice(model);

  const plain = { turbo: 0, toggleOnPress: false };
  const targets = dialogModels[model].tabs.flatMap((tab) => pickers[tab]());
  const held = targets.map((target) => {
    const { key } = store('L1', { key: { ...plain, ...describeMapping([target]) } });
    // A key that acts as itself may need no target.
    return key.mapKeys.join() || 'L1';
  });
  expect(held).toEqual(targets);

  const macros = macroModelOf(model);
  const isLost = (key: string): boolean => {
    const steps = withNewStep([], key, macros);
    const macro = { isPressToTrigger: false, cycle: false, cycleTime: 0, steps };
    const held = store('FL1', { key: { ...plain, ...describeMapping([], macro) }, macro }).macro!.steps;
    return held.length !== steps.length || held.some((step) => !step.key || step.key === 'NC');
  };
  expect([...stepKeys(macros), ...pastedKeys(macros)].filter(isLost)).toEqual([]);
});
