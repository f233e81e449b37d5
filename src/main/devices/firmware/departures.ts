import type { DeviceRecord, FirmwarePackage } from '#common/records/device.ts';
import { findDevice } from '#common/store/devices.ts';
import type { UDiskUpdateInfo } from '#common/store/state.ts';
import { appStore } from '../../store/app-store.ts';
import { persistNow } from '../../store/persist-state.ts';
import { Patience } from '../../support/patience.ts';
import { getDfuPackageByUDiskProductName, notedFor, type DriveKind } from '../catalogue/drive-packages.ts';

/** In milliseconds. A system that meets a drive for the first time can take minutes. */
export const LONGEST_WAY = 5 * 60_000;

export interface Departure {
  /** What the page knows it by; nothing for a drive that was not sent off in this run. */
  deviceId?: string;
  /** Who it is, also after a new start; nothing for a drive that came by itself. */
  identity?: string;
  kind: DriveKind;
  hasLeft?: boolean;
  /** Its drive has been there. */
  hasArrived?: boolean;
  /** As many of its kind have their firmware, but not always these: which ones shows when they are back. */
  isServed?: boolean;
  patience: Patience;
}

/**
 * Native libraries number their controllers anew at each start, and a receiver tells the address of its controller.
 * Should two addresses be alike, another edition is still another one.
 */
const identityOf = ({ deviceId, device, mode, state }: DeviceRecord): string =>
  [(mode === 'Wired' && state.mac) || deviceId, device.type].join(' ').trim();

const isSameKind = (one: DriveKind, other: DriveKind): boolean =>
  one.productName === other.productName &&
  (!one.versionId || !other.versionId || one.versionId === other.versionId);

/** Unless another note is given, by what was noted last. */
const packageOf = ({ productName, versionId }: DriveKind, note?: UDiskUpdateInfo): FirmwarePackage | null =>
  getDfuPackageByUDiskProductName(productName, versionId, note);

const kindOf = ({ UdiskProductName, UDiskVersionId }: UDiskUpdateInfo): DriveKind => ({
  productName: UdiskProductName,
  versionId: UDiskVersionId,
});

const placesOf = (all: Iterable<Departure>): string[] =>
  [...all].flatMap(({ hasLeft, deviceId }) => (hasLeft && deviceId ? [deviceId] : []));

/**
 * Controllers and receivers that are on their way to new firmware, from the moment that they are asked to become a
 * drive until they have it. A drive only tells its kind, so all of a kind that are under way must be after the same.
 */
class Departures {
  readonly #all = new Set<Departure>();

  /** Without those that have their firmware. */
  get count(): number {
    return [...this.#all].filter(({ isServed }) => !isServed).length;
  }

  /** Those that have not been seen as drives yet. */
  get awaited(): Departure[] {
    return [...this.#all].filter(({ hasArrived }) => !hasArrived);
  }

  /** Whether one is under way to another package, or may be, so that this one has to wait. */
  hasRival(note: UDiskUpdateInfo, isAnyUnknown: boolean): boolean {
    const kind = kindOf(note);
    // A file that the player has picked serves for one alone.
    if (!note.ManualPackagePath && packageOf(kind)?.Path === packageOf(kind, note)?.Path) return false;
    return isAnyUnknown || this.#of(kind).length > 0;
  }

  /** Notes what the controller needs. Throws when the file can't hold it: after a crash, nothing else would know. */
  begin(record: DeviceRecord, note: UDiskUpdateInfo): Departure {
    const kind = kindOf(note);
    const identity = identityOf(record);
    const before = notedFor(kind) ?? { ...note, Type: '', ManualPackagePath: '' };
    appStore.dispatch('setLastUDiskUpdateInfo', { ...note, underWay: [...this.#whoIs(kind), identity] });
    if (!persistNow()) {
      appStore.dispatch('setLastUDiskUpdateInfo', before);
      throw new Error('The update could not be noted');
    }
    return this.#add({ deviceId: record.deviceId, identity, kind });
  }

  /** Those that were under way when the program ended. */
  resume(): void {
    for (const note of appStore.state.AppModel.lastUDiskUpdateInfo)
      for (const identity of note.underWay) this.#add({ identity, kind: kindOf(note), hasLeft: true });
  }

  /** Those that have left. A drive only tells its kind, so it can be any of these. */
  whoCanBe = (kind: DriveKind): string[] => placesOf(this.#of(kind));

  /** Where controllers were that have left. */
  get places(): string[] {
    return placesOf(this.#all);
  }

  /** One of these has its firmware. Gives those of which that is certain. */
  serve(deviceIds: readonly string[]): readonly string[] {
    const all = [...this.#all].filter(({ deviceId }) => deviceId && deviceIds.includes(deviceId));
    const [next, ...others] = all.filter(({ isServed }) => !isServed);
    if (next) next.isServed = true;
    if (others.length) return [];
    for (const one of all) this.end(one);
    return deviceIds;
  }

  /** A controller is here. Gives what was known of it if it has been away, and of who had its place before. */
  returned(record: DeviceRecord): Pick<Departure, 'deviceId' | 'isServed'>[] {
    const away = [...this.#all].filter(({ hasLeft }) => hasLeft);
    const one = away.find(({ identity }) => identity === identityOf(record));
    const other = away.find((each) => each !== one && each.deviceId === record.deviceId);
    const known = [one, other].flatMap((each) => (each ? { ...each } : []));
    // It may still come as a drive.
    delete other?.deviceId;
    if (one) this.end(one);
    const served = one && !one.isServed && this.#of(one.kind).find(({ isServed }) => isServed);
    if (served) [served.isServed, known[0]!.isServed] = [false, true];
    return known;
  }

  end(one: Departure): void {
    one.patience.end();
    this.#all.delete(one);
    const note = notedFor(one.kind);
    if (one.identity && note)
      appStore.dispatch('setLastUDiskUpdateInfo', { ...note, underWay: this.#whoIs(one.kind) });
  }

  /** It is still under way as long as it is there, even if its update fails. */
  arrived(kind: DriveKind): void {
    if (!this.#of(kind).length) this.#add({ kind });
    for (const one of this.#of(kind)) {
      // It can be a drive before it was missed.
      one.hasLeft ||= !!one.deviceId && !findDevice(appStore.state.AppModel, one.deviceId);
      one.hasArrived = true;
      one.patience.end();
    }
  }

  /** A drive has left, maybe for its next try. */
  left(): void {
    for (const { patience } of this.#all) patience.renew();
  }

  /** One of the kind has its firmware that was not sent off in this run. */
  finished(kind: DriveKind): void {
    const one = this.#of(kind).find(({ deviceId }) => !deviceId);
    if (one) this.end(one);
  }

  #of(kind: DriveKind): Departure[] {
    return [...this.#all].filter((one) => isSameKind(one.kind, kind));
  }

  #whoIs = (kind: DriveKind): string[] => this.#of(kind).flatMap(({ identity = [] }) => identity);

  #add(departure: Omit<Departure, 'patience'>): Departure {
    const one = { ...departure, patience: new Patience(LONGEST_WAY, () => this.end(one)) };
    this.#all.add(one);
    return one;
  }
}

export const departures = new Departures();
