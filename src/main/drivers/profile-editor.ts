import { isDeepStrictEqual } from 'node:util';
import type { ProfileResetRequest, ProfileSectionRequest } from '#common/messages.ts';
import { deepAssign, type PlainRecord } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import type { Profile, ProfileSlot, Slot } from '#common/records/profile.ts';
import type { OperationResult } from '#common/records/reports.ts';
import { findDevice, profileOf } from '#common/store/devices.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import type { Extent, PreparedChange, ProfileStorage, Resets } from './profile-storage.ts';

/** Edits one device's profiles, in the store and on the controller alike. */
export class ProfileEditor {
  #isEnded = false;

  constructor(
    private readonly deviceId: string,
    private readonly storage: ProfileStorage,
    private readonly resets: Resets<Profile>,
  ) {}

  /** Undefined once its driver has ended: a controller that comes back soon has another one. */
  get record(): DeviceRecord | undefined {
    return this.#isEnded ? undefined : findDevice(appStore.state.AppModel, this.deviceId);
  }

  end(): void {
    this.#isEnded = true;
  }

  get slot(): ProfileSlot {
    return this.record?.currentProfileIndex ?? 1;
  }

  profile(slot: Slot): PlainRecord | undefined {
    return profileOf(this.record, slot);
  }

  /** Shows what the player has set on the controller, or else what it holds as it has not taken a change. */
  show(slot: Slot, held: PlainRecord, isSetThere: boolean): void {
    const { deviceId } = this;
    const shown = this.profile(slot);
    if (!shown || Object.keys(held).every((name) => isDeepStrictEqual(shown[name], held[name]))) return;
    appStore.dispatch('updateProfileProperties', { deviceId, profileIndex: slot, payload: held });
    if (isSetThere)
      deviceEventEmitter.emit('onProfileRefresh', { deviceId, profileNum: slot, profile: held });
    else deviceEventEmitter.emit('reqSyncProfile');
  }

  change(slot: Slot, changes: PlainRecord, extent: Extent = 'all'): Promise<boolean> {
    return this.#edit(slot, () => this.storage.prepare(slot, changes, extent));
  }

  /** For a page, which does not wait for the result: the player hears when the controller does not take it. */
  save(slot: Slot, changes: PlainRecord): Promise<boolean> {
    return this.#edit(
      slot,
      () => this.storage.prepare(slot, changes, 'new'),
      (text) => this.record && deviceEventEmitter.emit('promptMsg', text),
    );
  }

  copy(from: ProfileSlot, to: ProfileSlot): Promise<boolean> {
    return this.#edit(to, () => this.storage.prepareCopy(from, to));
  }

  setSections(request: ProfileSectionRequest): void {
    const { propertyName = '', propertyValue, properties = { [propertyName]: propertyValue } } = request;
    const slot = request.profileIndex ?? this.slot;
    // A section that the controller doesn't take must not keep it from taking the others.
    for (const [name, value] of Object.entries(this.#heldOf(slot, properties)))
      void this.save(slot, { [name]: value });
  }

  async reset(request: Omit<ProfileResetRequest, 'deviceId'>): Promise<OperationResult> {
    const { type, properties, profileIndex: slot = this.slot } = request;
    const changes = properties ? this.#heldOf(slot, properties) : this.#defaultsOf(slot, type);
    const written = this.change(slot, changes, 'anew');
    deviceEventEmitter.emit('reqSyncProfile');
    return (await written) ? { success: true } : { success: false, messageKey: 'ResetToDefaultFailed' };
  }

  /** Only sections that the profile has; the triggers are kept among its keys. */
  #heldOf(slot: Slot, properties: PlainRecord): PlainRecord {
    const profile = this.profile(slot) ?? {};
    const changes: PlainRecord = {};
    for (const [name, value] of Object.entries(properties)) {
      if (Object.hasOwn(profile, name)) changes[name] = value;
      else if (name === 'Triggers') changes.KeyProfiles = value;
    }
    return changes;
  }

  /** Without a section, all of them. */
  #defaultsOf(slot: Slot, section: string | string[] | undefined): PlainRecord {
    const profile = this.profile(slot) as Profile | undefined;
    const names = section?.length ? [section].flat() : Object.keys(this.resets);
    const changes: PlainRecord = {};
    for (const name of names)
      if (profile && Object.hasOwn(this.resets, name)) deepAssign(changes, this.resets[name]!(profile));
    return changes;
  }

  /** What the controller can't store changes nothing, and the pages read again. */
  async #edit(
    slot: Slot,
    prepare: () => PreparedChange,
    tell: (text: string) => void = () => undefined,
  ): Promise<boolean> {
    try {
      if (!this.profile(slot)) throw new Error(`Slot ${slot} has not been read`);
      const { held: payload, isWhole, send } = prepare();
      appStore.dispatch('updateProfileProperties', {
        deviceId: this.deviceId,
        profileIndex: slot,
        payload,
      });
      const isTaken = await send();
      // What nobody knows the rest of can only be reset.
      if (!isWhole) tell('ConfirmToDefaultWithoutIndex');
      else if (!isTaken) tell('PleaseReconnectDevice');
      return isTaken && isWhole;
    } catch (error) {
      log.error('profile not changed', this.deviceId, slot, error);
      deviceEventEmitter.emit('reqSyncProfile');
      tell('ImportProfileErrorContent');
      return false;
    }
  }
}
