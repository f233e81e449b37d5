import type { KeyProfile } from '#common/records/profile.ts';
import { converted } from '../drivers/encoding/fields.ts';
import { macroPlace, sharedPlaces, together, type Part, type Place, type SharedLibrary } from './places.ts';
import { keyField, type KeyRules } from './records/keys.ts';
import { triggerField } from './records/response.ts';

/** The keys of a model. */
interface KeyPlan<Library extends SharedLibrary> extends KeyRules {
  keys: string;
  /** Those that can play a macro, and its most steps. */
  macroKeys: string;
  macroSteps: number;
  /** Where a key's mapping is. */
  place(code: number): Place<Library>;
  trigger?: ReturnType<typeof triggerField>;
}

const triggers = ['L2', 'R2'];

/** The mapping of every key, with the macros of some, and with the way of the triggers. */
export function keyProfiles<Library extends SharedLibrary>(plan: KeyPlan<Library>) {
  const { keys, macroKeys, macroSteps, place, trigger = triggerField() } = plan;
  const { codes } = plan.macro;
  const keyPart = (name: string): Part<KeyProfile, Library> => {
    const code = codes.code(name)!;
    const steps = macroKeys.split(' ').includes(name) ? macroSteps : 0;
    const macro = steps ? [macroPlace(code, plan.macro, steps)] : [];
    const key = { field: keyField(name, plan, steps), places: [place(code), ...macro] };
    if (!triggers.includes(name)) return key;
    const both = together({
      key,
      trigger: { field: trigger, places: [sharedPlaces.trigger(triggers.indexOf(name))] },
    });
    const field = converted(
      both.field,
      ({ key, trigger }) => ({ ...key, ...trigger }),
      (profile) => ({ key: profile, trigger: profile }),
    );
    return { field, places: both.places };
  };
  return together(Object.fromEntries(keys.split(' ').map((name) => [name, keyPart(name)])));
}
