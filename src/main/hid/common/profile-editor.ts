import type { ProfileSectionRequest } from '#common/messages.ts';
import { deepAssign, type PlainRecord } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import type { Profile, ProfileSlot } from '#common/records/profile.ts';
import type { OperationResult } from '#common/records/reports.ts';
import { findDevice, profileOf } from '#common/store/devices.ts';
import { deviceEventEmitter } from '../../messages/event-channels.ts';
import { appStore } from '../../store/app-store.ts';
import { log } from '../../support/log.ts';
import type { ImageResolver } from './image-codec.ts';
import { resolverOf, type RawHidFamily } from './family.ts';
import type { ImageSession } from './image-session.ts';
import type { ImageSlot } from './protocol.ts';

interface Slot {
  resolver: ImageResolver<PlainRecord>;
  profile: PlainRecord;
  /** What the controller holds. */
  image: readonly number[];
}

/** An image, and what the store gets of it. */
type Edit = [image: readonly number[], changes: PlainRecord];

/** Edits one device's profiles, in the store and on the controller alike. */
export class ProfileEditor {
  constructor(
    private readonly path: string,
    private readonly family: RawHidFamily,
    private readonly images: ImageSession,
  ) {}

  get record(): DeviceRecord | undefined {
    return findDevice(appStore.state.AppModel, this.path);
  }

  get slot(): ProfileSlot {
    return this.record?.currentProfileIndex ?? 1;
  }

  profile(slot: ImageSlot): PlainRecord | undefined {
    return profileOf(this.record, slot);
  }

  change(slot: ImageSlot, changes: PlainRecord): Promise<boolean> {
    return this.#edit(slot, ({ resolver, profile, image }) => [
      resolver.fromModel(withChanges(profile, changes), image),
      changes,
    ]);
  }

  /** For a profile from outside: the store only gets what the controller has taken of it. */
  paste(slot: ProfileSlot, pasted: PlainRecord): Promise<boolean> {
    return this.#edit(slot, ({ resolver, profile, image }) => {
      const changed = resolver.fromModel(withChanges(profile, pasted), image);
      return [changed, resolver.fromBytes(changed)];
    });
  }

  /** Copies all but the name, also what no page shows. */
  copy(from: ProfileSlot, to: ProfileSlot): Promise<boolean> {
    return this.#edit(to, ({ resolver, profile: { ProfileName } }) => {
      const copied = resolver.fromModel({ ProfileName }, this.#read(from).image);
      return [copied, resolver.fromBytes(copied)];
    });
  }

  /** Takes only sections that the profile has; the triggers are kept among its keys. */
  setSections(request: ProfileSectionRequest): void {
    const slot = request.profileIndex ?? this.slot;
    const profile = this.profile(slot) ?? {};
    const changes: PlainRecord = {};
    const { propertyName = '', propertyValue, properties = { [propertyName]: propertyValue } } = request;
    for (const [name, value] of Object.entries(properties)) {
      if (Object.hasOwn(profile, name)) changes[name] = value;
      else if (name === 'Triggers') changes.KeyProfiles = value;
    }
    if (Object.keys(changes).length) void this.change(slot, changes);
  }

  /** Without a section, all of them. */
  async reset(section: string | string[] | undefined): Promise<OperationResult> {
    const { slot } = this;
    const profile = this.profile(slot) as Profile | undefined;
    const { resets } = this.family;
    const names = section?.length ? [section].flat() : Object.keys(resets);
    const changes: PlainRecord = {};
    for (const name of names)
      if (profile && Object.hasOwn(resets, name)) deepAssign(changes, resets[name]!(profile));
    const written = profile && this.change(slot, changes);
    deviceEventEmitter.emit('reqSyncProfile');
    return (await written) ? { success: true } : { success: false, messageKey: 'ResetToDefaultFailed' };
  }

  /**
   * Encodes first: what the controller can't store changes nothing, and the pages read again.
   * True once the controller has taken it.
   */
  async #edit(slot: ImageSlot, encode: (slot: Slot) => Edit): Promise<boolean> {
    try {
      const [image, payload] = encode(this.#read(slot));
      appStore.dispatch('updateProfileProperties', { deviceId: this.path, profileIndex: slot, payload });
      return await this.images.write(slot, image);
    } catch (error) {
      log.error('profile not changed', this.path, slot, error);
      deviceEventEmitter.emit('reqSyncProfile');
      return false;
    }
  }

  #read(slot: ImageSlot): Slot {
    const profile = this.profile(slot);
    const image = this.images.held(slot);
    if (!profile || !image) throw new Error(`Slot ${slot} has not been read`);
    return { resolver: resolverOf(this.family, slot), profile, image };
  }
}

/** The profile as it will be; only what changes is copied. */
function withChanges(profile: PlainRecord, changes: PlainRecord): PlainRecord {
  const touched = Object.keys(changes).map((name) => [name, structuredClone(profile[name])]);
  return deepAssign({ ...profile, ...Object.fromEntries(touched) }, changes);
}
