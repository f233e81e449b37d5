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
import { keyRulesBuild1, sectionsBuild1 } from '#main/sdk/build1/sections.ts';
import { keyRulesBuild2 } from '#main/sdk/build2/sections.ts';
import { keyRulesP6S, slotSectionsP6S } from '#main/sdk/p6s/sections.ts';
import { keyField, type KeyRules } from '#main/sdk/records/keys.ts';
import { dialogModels } from '#ui/widgets/mapping/dialog-models.ts';
import {
  pasteableKeys,
  stepKeys,
  stickDirections,
  availableTargets,
} from '#ui/widgets/mapping/offered-keys.ts';
import { macroModelOf } from '#ui/widgets/mapping/macro-models.ts';
import { withNewStep } from '#ui/widgets/mapping/macro-steps.ts';
import { kindOf, type KeyKind } from '#ui/widgets/keys/key-kinds.ts';
import { keyboard, numPad } from '#ui/widgets/keys/key-pads.ts';
import { wheelKeys } from '#ui/widgets/keys/wheel-keys.ts';

const device = vi.hoisted(() => ({}) as DeviceConfig);
vi.mock('#ui/core/platform.ts', () => ({ bridge: {} }));
vi.mock('#ui/core/store/device-features.ts', () => ({ getDeviceConfig: () => device }));

/** Stores what a key is mapped to, and returns what the program then reads from the controller. */
type StoreKey = (key: string, entry: Partial<KeyProfile>) => KeyProfile;

/** Stores keys as models with images do. */
const storeInImage =
  (family: keyof typeof protocols, profiles: typeof profileResolverV6): StoreKey =>
  (key, entry) => {
    const empty = Array(protocols[family].EveryPacketLength).fill(0);
    const image = profiles.fromModel({ KeyProfiles: { [key]: entry } } as Partial<Profile>, empty);
    return profiles.fromBytes(image).KeyProfiles![key]!;
  };
/** Stores keys as models with records do. */
const storeInRecord =
  (rules: KeyRules): StoreKey =>
  (key, entry) => {
    const field = keyField(key, rules, key === 'FL1' ? 32 : 0);
    const image = new Uint8ClampedArray(field.size);
    field.write(image, 0, { ...field.read(image, 0), ...entry });
    return field.read(image, 0);
  };

const storeByModel = {
  V6: storeInImage('V6', profileResolverV6),
  Z9CE: storeInImage('Z9CE', profileResolverZ9CE),
  H5ProCE: storeInImage('H5ProCE', profileResolverH5ProCE),
  W4_8K: storeInImage('W4_8K', profileResolverW4_8K),
  Z9Pro: storeInRecord(keyRulesBuild1(1)),
  Z8MPro: storeInRecord(keyRulesBuild1(8)),
  Z8M2: storeInRecord(keyRulesBuild2),
  Z9XS: storeInRecord(keyRulesBuild2),
  P6S: storeInRecord(keyRulesP6S),
};

/** Stores the key that the left stick presses when it's up, and returns the key that the program then reads. */
type StoreDirection = (key: string) => string;

const wheelSettings = (up: string) => ({ Left: { advanceMap: { outputType: 3, wheelMapping: { up } } } });
const directionIn = ({ Left }: { Left: { advanceMap: { wheelMapping: { up?: string } } } }): string =>
  Left.advanceMap.wheelMapping.up!;

const storeDirectionInImage =
  (family: keyof typeof protocols, profiles: typeof profileResolverV6): StoreDirection =>
  (key) => {
    const empty = Array(protocols[family].EveryPacketLength).fill(0);
    const image = profiles.fromModel({ Sticks: wheelSettings(key) } as unknown as Partial<Profile>, empty);
    return directionIn(profiles.fromBytes(image).Sticks!);
  };
const storeDirectionInRecord =
  ({ field }: { field: Field<Parameters<typeof directionIn>[0]> }): StoreDirection =>
  (key) => {
    const image = new Uint8ClampedArray(field.size);
    field.write(image, 0, wheelSettings(key));
    return directionIn(field.read(image, 0));
  };

/** The models whose sticks can press keys. */
const storeDirectionByModel = {
  V6: storeDirectionInImage('V6', profileResolverV6),
  Z9CE: storeDirectionInImage('Z9CE', profileResolverZ9CE),
  H5ProCE: storeDirectionInImage('H5ProCE', profileResolverH5ProCE),
  W4_8K: storeDirectionInImage('W4_8K', profileResolverW4_8K),
  Z8MPro: storeDirectionInRecord(sectionsBuild1({ maxMacroSteps: 32, timeUnit: 8 }).Sticks as never),
  P6S: storeDirectionInRecord(slotSectionsP6S.Sticks as never),
};

const keysOnPad = ({ keys }: typeof keyboard): string[] => keys.flatMap(({ name }) => name ?? []);
/** The keys that the dialog offers on each of its tabs. */
const offeredKeys: Readonly<Record<KeyKind, () => string[]>> = {
  Mouse: () => Object.values(KeyNames.Button).filter((key) => kindOf(key) === 'Mouse'),
  Keyboard: () => keysOnPad(keyboard),
  Numpad: () => keysOnPad(numPad),
  Buttons: () => [...availableTargets('L1'), ...stickDirections()],
};

const setDevice = (model: string): void =>
  void Object.assign(
    device,
    { SpecialMapping: undefined, MacorMappingList: undefined, productType: model },
    modelTable.find((entry) => entry.ProductType === model),
  );

it.each(Object.entries(storeDirectionByModel))(
  'offers the player only those keys for a stick’s directions that a %s can store',
  (model, store) => {
    setDevice(model);
    expect(wheelKeys()).not.toHaveLength(0);
    expect(wheelKeys().map(store)).toEqual(wheelKeys());
  },
);

it.each(Object.entries(storeByModel))(
  'offers the player only those mappings and macro steps that a %s can store',
  (name, store) => {
    const model = name as keyof typeof storeByModel;
    setDevice(model);

    const withoutTurbo = { turbo: 0, toggleOnPress: false };
    const targets = dialogModels[model].tabs.flatMap((tab) => offeredKeys[tab]());
    const storedTargets = targets.map((target) => {
      const { key } = store('L1', { key: { ...withoutTurbo, ...describeMapping([target]) } });
      // A key that is mapped to itself may be stored without a target.
      return key.mapKeys.join() || 'L1';
    });
    expect(storedTargets).toEqual(targets);

    const macros = macroModelOf(model);
    const isLost = (key: string): boolean => {
      const steps = withNewStep([], key, macros);
      const macro = { isPressToTrigger: false, cycle: false, cycleTime: 0, steps };
      const storedSteps = store('FL1', { key: { ...withoutTurbo, ...describeMapping([], macro) }, macro })
        .macro!.steps;
      return (
        storedSteps.length !== steps.length || storedSteps.some((step) => !step.key || step.key === 'NC')
      );
    };
    expect([...stepKeys(macros), ...pasteableKeys(macros)].filter(isLost)).toEqual([]);
  },
);
