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

/** Edits the profiles of one controller, both in the store and on the controller. */
export class ProfileEditor {
  #isEnded = false;

  constructor(
    private readonly deviceId: string,
    private readonly storage: ProfileStorage,
    private readonly resets: Resets<Profile>,
  ) {}

  /** Undefined once the driver has ended: after that, the id can belong to the driver of a reconnected controller. */
  get record(): DeviceRecord | undefined {
    return this.#isEnded ? undefined : findDevice(appStore.state.AppModel, this.deviceId);
  }

  end(): void {
    this.#isEnded = true;
  }

  /** The slot that the pages show. */
  get slot(): ProfileSlot {
    return this.record?.currentProfileIndex ?? 1;
  }

  profile(slot: Slot): PlainRecord | undefined {
    return profileOf(this.record, slot);
  }

  /**
   * Shows sections as the controller holds them. Either the player has set them there (`isSetOnController`), or the
   * controller has not accepted an edit.
   */
  show(slot: Slot, held: PlainRecord, isSetOnController: boolean): void {
    const { deviceId } = this;
    const shown = this.profile(slot);
    if (!shown || Object.keys(held).every((name) => isDeepStrictEqual(shown[name], held[name]))) return;
    appStore.dispatch('updateProfileProperties', { deviceId, profileIndex: slot, payload: held });
    if (isSetOnController)
      deviceEventEmitter.emit('onProfileRefresh', { deviceId, profileNum: slot, profile: held });
    else deviceEventEmitter.emit('reqSyncProfile');
  }

  /** Resolves to true if the controller has accepted all changes. */
  change(slot: Slot, changes: PlainRecord, extent: Extent = 'all'): Promise<boolean> {
    return this.#apply(slot, () => this.storage.prepare(slot, changes, extent));
  }

  /** Saves the edits of a page. It doesn't wait for the result, so a message tells the player about a failure. */
  save(slot: Slot, changes: PlainRecord): Promise<boolean> {
    return this.#apply(
      slot,
      () => this.storage.prepare(slot, changes, 'new'),
      (message) => this.record && deviceEventEmitter.emit('promptMsg', message),
    );
  }

  copy(from: ProfileSlot, to: ProfileSlot): Promise<boolean> {
    return this.#apply(to, () => this.storage.prepareCopy(from, to));
  }

  setSections(request: ProfileSectionRequest): void {
    const { propertyName = '', propertyValue, properties = { [propertyName]: propertyValue } } = request;
    const slot = request.profileIndex ?? this.slot;
    // Sections are saved one by one. If the controller can't store one of them, it still gets the others.
    for (const [name, value] of Object.entries(this.#existingSections(slot, properties)))
      void this.save(slot, { [name]: value });
  }

  async reset(request: Omit<ProfileResetRequest, 'deviceId'>): Promise<OperationResult> {
    const { type, properties, profileIndex: slot = this.slot } = request;
    const changes = properties ? this.#existingSections(slot, properties) : this.#resetChanges(slot, type);
    const accepted = this.change(slot, changes, 'reset');
    deviceEventEmitter.emit('reqSyncProfile');
    return (await accepted) ? { success: true } : { success: false, messageKey: 'ResetToDefaultFailed' };
  }

  /** Keeps the sections that the profile has. `Triggers` is no section: their settings are stored in `KeyProfiles`. */
  #existingSections(slot: Slot, properties: PlainRecord): PlainRecord {
    const profile = this.profile(slot) ?? {};
    const sections: PlainRecord = {};
    for (const [name, value] of Object.entries(properties)) {
      if (Object.hasOwn(profile, name)) sections[name] = value;
      else if (name === 'Triggers') sections.KeyProfiles = value;
    }
    return sections;
  }

  /** The changes that reset the given sections, or all sections if none is given. */
  #resetChanges(slot: Slot, sections: string | string[] | undefined): PlainRecord {
    const profile = this.profile(slot) as Profile | undefined;
    const names = sections?.length ? [sections].flat() : Object.keys(this.resets);
    const changes: PlainRecord = {};
    for (const name of names)
      if (profile && Object.hasOwn(this.resets, name)) deepAssign(changes, this.resets[name]!(profile));
    return changes;
  }

  /**
   * Applies a change to the store and then to the controller. If the controller can't store the change, neither is
   * changed, and the pages show the values from before.
   */
  async #apply(
    slot: Slot,
    prepare: () => PreparedChange,
    showMessage: (message: string) => void = () => undefined,
  ): Promise<boolean> {
    try {
      if (!this.profile(slot)) throw new Error(`Slot ${slot} has not been read`);
      const { held: payload, isWhole, send } = prepare();
      appStore.dispatch('updateProfileProperties', {
        deviceId: this.deviceId,
        profileIndex: slot,
        payload,
      });
      const isAccepted = await send();
      // The player can't set the part that was left out, but a reset can.
      if (!isWhole) showMessage('ConfirmToDefaultWithoutIndex');
      else if (!isAccepted) showMessage('PleaseReconnectDevice');
      return isAccepted && isWhole;
    } catch (error) {
      log.error('profile not changed', this.deviceId, slot, error);
      deviceEventEmitter.emit('reqSyncProfile');
      showMessage('ImportProfileErrorContent');
      return false;
    }
  }
}
