import type { FirmwarePackage } from '#common/records/device.ts';
import type { UDiskUpdateInfo } from '#common/store/state.ts';
import { appStore } from '../../store/app-store.ts';
import { persistNow } from '../../store/persist-state.ts';
import { Patience } from '../../support/patience.ts';
import { getDfuPackageByUDiskProductName, notedFor, type DriveKind } from '../catalogue/drive-packages.ts';

/** In milliseconds. A system that meets a drive for the first time can take minutes. */
export const LONGEST_WAY = 5 * 60_000;

export interface Departure {
  /** Of the controller that was sent off; none for a drive that came by itself. */
  deviceId?: string;
  kind: DriveKind;
  /** Its drive has been there. */
  hasArrived?: boolean;
  patience: Patience;
}

export const isSameKind = (one: DriveKind, other: DriveKind): boolean =>
  one.productName === other.productName &&
  (!one.versionId || !other.versionId || one.versionId === other.versionId);

/** Unless another note is given, by what was noted last. */
const packageOf = ({ productName, versionId }: DriveKind, note?: UDiskUpdateInfo): FirmwarePackage | null =>
  getDfuPackageByUDiskProductName(productName, versionId, note);

const kindOf = ({ UdiskProductName, UDiskVersionId }: UDiskUpdateInfo): DriveKind => ({
  productName: UdiskProductName,
  versionId: UDiskVersionId,
});

/**
 * Controllers and receivers that are on their way to new firmware, from the moment that they are asked to become a
 * drive until they have it. A drive only tells its kind, so all of a kind that are under way must be after the same.
 */
class Departures {
  readonly #all = new Set<Departure>();

  get count(): number {
    return this.#all.size;
  }

  /** Those that have not been seen as drives yet. */
  get awaited(): Departure[] {
    return [...this.#all].filter(({ hasArrived }) => !hasArrived);
  }

  /** Whether one is under way to another package, or may be, so that this one has to wait. */
  hasRival(deviceId: string, note: UDiskUpdateInfo, isAnyUnknown: boolean): boolean {
    const kind = kindOf(note);
    // A file that the player has picked serves for one alone.
    if (!note.ManualPackagePath && packageOf(kind)?.Path === packageOf(kind, note)?.Path) return false;
    if (isAnyUnknown) return true;
    // Another edition at the same port has the same id.
    const isOther = notedFor(kind)?.Type !== note.Type;
    return this.#of(kind).some((one) => isOther || one.deviceId !== deviceId);
  }

  /** Notes what the controller needs. Throws when the file can't hold it: after a crash, nothing else would know. */
  begin(deviceId: string, note: UDiskUpdateInfo): Departure {
    // It is here, whatever became of its last update.
    for (const one of this.#all) if (one.deviceId === deviceId) this.end(one);
    const kind = kindOf(note);
    const before = notedFor(kind) ?? { ...note, Type: '', ManualPackagePath: '' };
    appStore.dispatch('setLastUDiskUpdateInfo', { ...note, isUnderWay: true });
    if (!persistNow()) {
      appStore.dispatch('setLastUDiskUpdateInfo', before);
      throw new Error('The update could not be noted');
    }
    return this.#add({ deviceId, kind });
  }

  /** Those that were under way when the program ended. */
  resume(): void {
    for (const note of appStore.state.AppModel.lastUDiskUpdateInfo)
      if (note.isUnderWay && !this.#of(kindOf(note)).length) this.#add({ kind: kindOf(note) });
  }

  end(one: Departure): void {
    one.patience.end();
    this.#all.delete(one);
    const note = notedFor(one.kind);
    if (note?.isUnderWay && !this.#of(one.kind).length)
      appStore.dispatch('setLastUDiskUpdateInfo', { ...note, isUnderWay: false });
  }

  /** It is still under way as long as it is there, even if its update fails. */
  arrived(kind: DriveKind): void {
    if (!this.#of(kind).length) this.#add({ kind });
    for (const one of this.#of(kind)) {
      one.hasArrived = true;
      one.patience.end();
    }
  }

  /** A drive has left, maybe for its next try. */
  left(): void {
    for (const { patience } of this.#all) patience.renew();
  }

  /** One of the kind has its firmware. */
  finished(kind: DriveKind): void {
    const [one] = this.#of(kind);
    if (one) this.end(one);
  }

  #of(kind: DriveKind): Departure[] {
    return [...this.#all].filter((one) => isSameKind(one.kind, kind));
  }

  #add(departure: Omit<Departure, 'patience'>): Departure {
    const one = { ...departure, patience: new Patience(LONGEST_WAY, () => this.end(one)) };
    this.#all.add(one);
    return one;
  }
}

export const departures = new Departures();
