import { describeMapping } from '#common/key-mapping.ts';
import type { KeyMapping, KeyProfile } from '#common/records/profile.ts';
import { useSection, type Member } from '#ui/core/sections/use-section.ts';

/** What the player can set for a key. Fields that the controller doesn't have for the key are undefined. */
export type KeyEntry = Pick<KeyProfile, 'key' | 'macro' | 'sensitivity' | 'triggerMode'>;

const unmapped: KeyMapping = { turbo: 0, mapKeys: [], toggleOnPress: false, keyType: 'Self', keyName: '' };

const memberOf = <Value>(name: string, field: keyof KeyEntry, defaultValue: Value): Member<Value> => ({
  path: `KeyProfiles.${name}.${field}`,
  defaultValue,
});
/** The mapping of a key, for `useSection`. */
export const mappingOf = (name: string) => memberOf(name, 'key', unmapped);

/** The entry of a key in the open profile, and a function to change it. */
export function useKeyEntry(name: string) {
  const { values, change } = useSection<KeyEntry>({
    key: mappingOf(name),
    macro: memberOf(name, 'macro', undefined),
    sensitivity: memberOf(name, 'sensitivity', undefined),
    triggerMode: memberOf(name, 'triggerMode', undefined),
  });
  return {
    entry: values,
    change(changes: Partial<KeyEntry>): void {
      const { key, macro, ...touch } = { ...values, ...changes };
      // A macro replaces all targets.
      const targets = macro?.steps.length ? [] : key.mapKeys;
      change({ key: { ...key, ...describeMapping(targets, macro) }, macro, ...touch });
    },
  };
}
