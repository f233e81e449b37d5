import { isDeepStrictEqual } from 'node:util';
import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import type { Slot } from '#common/store/devices.ts';

/** So long a page may still show the old value, in milliseconds. */
const WAY_TO_PAGE = 50;

function withoutEchoes(changes: PlainRecord, before: PlainRecord, now: PlainRecord): PlainRecord {
  const edits = Object.entries(changes).flatMap(([name, value]) => {
    const [old, held] = [before[name], now[name]];
    if (isRecord(value) && isRecord(old) && isRecord(held)) return [[name, withoutEchoes(value, old, held)]];
    return isDeepStrictEqual(value, old) && !isDeepStrictEqual(held, old) ? [] : [[name, value]];
  });
  return Object.fromEntries(edits) as PlainRecord;
}

/**
 * What the player has just replaced on the controller. Pages save whole sections, so one that has not heard of it
 * sends the old values along.
 */
export class ReplacedValues {
  #profiles: { slot: Slot; profile: PlainRecord; until: number }[] = [];

  add(slot: Slot, profile: PlainRecord): void {
    this.#profiles.push({ slot, profile: structuredClone(profile), until: Date.now() + WAY_TO_PAGE });
  }

  /** Only what the player has changed on the page. */
  editsIn(slot: Slot, changes: PlainRecord, now: PlainRecord): PlainRecord {
    this.#profiles = this.#profiles.filter(({ until }) => until > Date.now());
    return this.#profiles
      .filter((replaced) => replaced.slot === slot)
      .reduce((edits, { profile }) => withoutEchoes(edits, profile, now), changes);
  }
}
