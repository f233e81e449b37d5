import { Turns } from '../support/turns.ts';

/** By controller: one that comes back does not wait until nothing more is tried with it as it was. */
const turns = new WeakMap<object, Turns>();

/** For calls between which no others may come. */
export function turnsOf(library: object): Turns {
  const known = turns.get(library) ?? new Turns();
  turns.set(library, known);
  return known;
}
