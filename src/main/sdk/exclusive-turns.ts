import { Turns } from '../support/turns.ts';

/** By the library object of a connection: a reconnected controller has a new one, and needn't wait for old calls. */
const turnsByLibrary = new WeakMap<object, Turns>();

/** Runs tasks of several calls to one controller one after the other, so that the calls of two tasks never mix. */
export function exclusiveTurns(library: object): Turns {
  const turns = turnsByLibrary.get(library) ?? new Turns();
  turnsByLibrary.set(library, turns);
  return turns;
}
