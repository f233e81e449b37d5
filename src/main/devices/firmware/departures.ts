import { isDeepStrictEqual } from 'node:util';
import type { UDiskUpdateInfo } from '#common/store/state.ts';
import { appStore } from '../../store/app-store.ts';
import { Patience } from '../../support/patience.ts';
import { notedFor, type DriveKind } from '../catalogue/drive-packages.ts';

/** In milliseconds. A system that meets a drive for the first time can take minutes. */
const LONGEST_WAY = 5 * 60_000;

interface Departure {
  /** Of the controller that was sent off; none for a drive that came by itself. */
  deviceId?: string;
  kind: DriveKind;
  /** The page shows the update where the player asked for it. */
  isManual: boolean;
  patience: Patience;
}

const isSame = (one: DriveKind, other: DriveKind): boolean =>
  one.productName === other.productName &&
  (!one.versionId || !other.versionId || one.versionId === other.versionId);

/**
 * Controllers and receivers that are on their way to new firmware, from the moment that they are asked to become a
 * drive until they have it. A drive only tells its kind, so all of a kind that are under way must be after the same.
 */
class Departures {
  readonly #all = new Set<Departure>();

  /** Notes what the controller needs. When another one is under way to something else, it gives that one instead. */
  begin(deviceId: string, isManual: boolean, note: UDiskUpdateInfo): Departure | undefined {
    // It is back, whatever became of it.
    this.cancel(deviceId);
    const kind = { productName: note.UdiskProductName, versionId: note.UDiskVersionId };
    const [other] = this.#of(kind);
    if (other && !isDeepStrictEqual({ ...notedFor(kind) }, note)) return other;
    appStore.dispatch('setLastUDiskUpdateInfo', note);
    this.#add({ deviceId, kind, isManual });
    return undefined;
  }

  isUnderWay(deviceId: string): boolean {
    return [...this.#all].some((one) => one.deviceId === deviceId);
  }

  /** The controller has stayed. */
  cancel(deviceId: string): void {
    for (const one of this.#all) if (one.deviceId === deviceId) this.#end(one);
  }

  /** It is still under way as long as it is there, even if its update fails. */
  arrived(kind: DriveKind): void {
    if (!this.#of(kind).length) this.#add({ kind, isManual: false });
    for (const { patience } of this.#of(kind)) patience.end();
  }

  /** A drive has left, maybe for its next try. */
  left(): void {
    for (const { patience } of this.#all) patience.renew();
  }

  /** One of the kind has its firmware. */
  finished(kind: DriveKind): void {
    const [one] = this.#of(kind);
    if (one) this.#end(one);
  }

  #of(kind: DriveKind): Departure[] {
    return [...this.#all].filter((one) => isSame(one.kind, kind));
  }

  #add(departure: Omit<Departure, 'patience'>): void {
    const one = { ...departure, patience: new Patience(LONGEST_WAY, () => this.#all.delete(one)) };
    this.#all.add(one);
  }

  #end(one: Departure): void {
    one.patience.end();
    this.#all.delete(one);
  }
}

export const departures = new Departures();
