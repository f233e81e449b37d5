import type { KeyProfile } from '#common/records/profile.ts';
import {
  convertedPart,
  macroPlace,
  partWith,
  sharedPlaces,
  together,
  type Part,
  type Place,
  type SharedLibrary,
} from './places.ts';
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
  /** Its controllers may lack what the triggers do besides. */
  hasSpareTriggers?: true;
}

const triggers = ['L2', 'R2'];

/** The mapping of every key, with the macros of some, and with the way of the triggers. */
export function keyProfiles<Library extends SharedLibrary>(plan: KeyPlan<Library>) {
  const { keys, macroKeys, macroSteps, place, trigger = triggerField(), hasSpareTriggers } = plan;
  const { codes } = plan.macro;

  function mappingPart(name: string): Part<KeyProfile, Library> {
    const code = codes.code(name)!;
    const alone = { field: keyField(name, plan), places: [place(code)] };
    if (!macroKeys.split(' ').includes(name)) return alone;
    const macro = macroPlace(code, plan.macro, macroSteps, plan.mappingHidesMacro);
    return {
      field: keyField(name, plan, macroSteps),
      places: [...alone.places, macro],
      spare: [macro],
      rest: (isThere) => partWith(alone, isThere),
    };
  }

  function keyPart(name: string): Part<KeyProfile, Library> {
    const key = mappingPart(name);
    if (!triggers.includes(name)) return key;
    const places = [sharedPlaces.trigger(triggers.indexOf(name))];
    return convertedPart(
      together({ key, trigger: { field: trigger, places, spare: hasSpareTriggers ? places : [] } }),
      ({ key, trigger }) => ({ ...key, ...trigger }),
      (profile) => ({ key: profile, trigger: profile }),
    );
  }

  return together(Object.fromEntries(keys.split(' ').map((name) => [name, keyPart(name)])));
}
