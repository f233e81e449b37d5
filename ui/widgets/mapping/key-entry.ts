import { describeMapping } from '#common/key-mapping.ts';
import type { KeyMapping, KeyProfile } from '#common/records/profile.ts';
import { useSection, type ProfileMember } from '#ui/core/sections/use-section.ts';

/** The settings of a key. `key` is what the key is mapped to. Fields that the controller doesn't have are undefined. */
export type KeyEntry = Pick<KeyProfile, 'key' | 'macro' | 'sensitivity' | 'triggerMode'>;

const unmapped: KeyMapping = { turbo: 0, mapKeys: [], toggleOnPress: false, keyType: 'Self', keyName: '' };

/** A part of a key's settings that is undefined if the controller doesn't have it. */
const optionalMember = (keyName: string, part: keyof KeyEntry): ProfileMember<undefined> => ({
  path: `KeyProfiles.${keyName}.${part}`,
  defaultValue: undefined,
});
export const mappingMember = (keyName: string): ProfileMember<KeyMapping> => ({
  path: `KeyProfiles.${keyName}.key`,
  defaultValue: unmapped,
});

/** For views: the settings of a key in the open profile, always up to date, and a function that changes them. */
export function useKeyEntry(keyName: string) {
  const { values: entry, change: saveEntry } = useSection<KeyEntry>({
    key: mappingMember(keyName),
    macro: optionalMember(keyName, 'macro'),
    sensitivity: optionalMember(keyName, 'sensitivity'),
    triggerMode: optionalMember(keyName, 'triggerMode'),
  });
  return {
    entry,
    change(changes: Partial<KeyEntry>): void {
      const newEntry = { ...entry, ...changes };
      const { key: mapping, macro } = newEntry;
      // A macro with steps replaces all targets.
      const targets = macro?.steps.length ? [] : mapping.mapKeys;
      // `description` has the new targets, and fields that sum up what the key does, such as `keyType`.
      const description = describeMapping(targets, macro);
      saveEntry({ ...newEntry, key: { ...mapping, ...description } });
    },
  };
}
