import { isDeepStrictEqual } from 'node:util';
import type { ProfileResetRequest, ProfileSectionRequest } from '#common/messages.ts';
import { deepAssign, type PlainObject } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import type { Profile, ProfileSlot, Slot } from '#common/records/profile.ts';
import type { OperationResult } from '#common/records/reports.ts';
import { findDevice, profileInSlot } from '#common/store/devices.ts';
import { deviceEventEmitter } from '../events/event-channels.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import type { Extent, PreparedChange, ProfileStorage, Resets } from './profile-storage.ts';

/** Makes the pages show the values that the store has now. */
export const resyncPages = (): void => deviceEventEmitter.emit('reqSyncProfile');

/** The texts for the player about a change that has failed. The page translates them. */
const failureMessages = {
  suggestReset: 'ConfirmToDefaultWithoutIndex',
  suggestReconnecting: 'PleaseReconnectDevice',
  invalidValues: 'ImportProfileErrorContent',
};

/** Edits the profiles of one controller, both on the controller and in the store. */
export class ProfileEditor {
  #isEnded = false;

  constructor(
    private readonly deviceId: string,
    private readonly storage: ProfileStorage,
    private readonly resets: Resets<Profile>,
  ) {}

  /**
   * The controller's record in the store. Undefined until the controller is loaded, and after the driver has ended, as
   * another driver may use the id then.
   */
  get deviceRecord(): DeviceRecord | undefined {
    return this.#isEnded ? undefined : findDevice(appStore.state.AppModel, this.deviceId);
  }

  /** Call when the driver ends. Later changes are refused. */
  end(): void {
    this.#isEnded = true;
  }

  get slot(): ProfileSlot {
    return this.deviceRecord?.currentProfileIndex ?? 1;
  }

  /** Returns the profile in a slot, as the store has it. Undefined if the slot has not been read. */
  profile(slot: Slot): PlainObject | undefined {
    return profileInSlot(this.deviceRecord, slot);
  }

  /**
   * Makes the pages show sections as the controller has stored them. `isPlayerChange` is true if the player has changed
   * them on the controller. The page then tells the player that the profile has changed.
   */
  show(slot: Slot, storedSections: PlainObject, isPlayerChange: boolean): void {
    const { deviceId } = this;
    const profile = this.profile(slot);
    if (!profile) return;
    const isUnchanged = (name: string): boolean => isDeepStrictEqual(profile[name], storedSections[name]);
    if (Object.keys(storedSections).every(isUnchanged)) return;
    appStore.dispatch('updateProfileProperties', { deviceId, profileIndex: slot, payload: storedSections });
    // Both events make the pages take over the new values from the store.
    if (isPlayerChange)
      deviceEventEmitter.emit('onProfileRefresh', { deviceId, profileNum: slot, profile: storedSections });
    else resyncPages();
  }

  /** Changes sections of a profile. Resolves to true if the controller has accepted all new values. */
  change(slot: Slot, changes: PlainObject, extent: Extent = 'all'): Promise<boolean> {
    return this.#apply(slot, () => this.storage.prepare(slot, changes, extent));
  }

  /** Changes a profile for a page, which doesn't wait for the result. A message tells the player about a failure. */
  save(slot: Slot, changes: PlainObject): Promise<boolean> {
    return this.#apply(
      slot,
      () => this.storage.prepare(slot, changes, 'new'),
      (message) => this.deviceRecord && deviceEventEmitter.emit('promptMsg', message),
    );
  }

  /** Copies a profile to another slot. The profile there keeps its name. */
  copy(from: ProfileSlot, to: ProfileSlot): Promise<boolean> {
    return this.#apply(to, () => this.storage.prepareCopy(from, to));
  }

  /** Changes the sections that a page has edited: those in `properties`, or else the single section `propertyName`. */
  setSections(request: ProfileSectionRequest): void {
    const { properties, propertyName, propertyValue } = request;
    const singleSection = propertyName === undefined ? {} : { [propertyName]: propertyValue };
    const editedSections = properties ?? singleSection;
    const slot = request.profileIndex ?? this.slot;
    const sections = this.#existingSections(slot, editedSections);
    // Each section is saved on its own. If the controller can't store one of them, it still gets the others.
    for (const [name, value] of Object.entries(sections)) void this.save(slot, { [name]: value });
  }

  /** Resets sections of a profile: to the values that the request has, or else with the resets that it names. */
  async reset(request: Omit<ProfileResetRequest, 'deviceId'>): Promise<OperationResult> {
    const { properties: newValues, type: resetNames } = request;
    const slot = request.profileIndex ?? this.slot;
    const changes = newValues
      ? this.#existingSections(slot, newValues)
      : this.#resetChanges(slot, resetNames);
    // `change` puts the new values into the store at once, so the pages can show them before the controller answers.
    const answer = this.change(slot, changes, 'reset');
    resyncPages();
    const isAccepted = await answer;
    return isAccepted ? { success: true } : { success: false, messageKey: 'ResetToDefaultFailed' };
  }

  /** Returns the sections that the profile has. `Triggers` is a part of `KeyProfiles`, as the triggers are keys. */
  #existingSections(slot: Slot, values: PlainObject): PlainObject {
    const profile = this.profile(slot) ?? {};
    const existingSections: PlainObject = {};
    for (const [name, value] of Object.entries(values)) {
      if (Object.hasOwn(profile, name)) existingSections[name] = value;
      else if (name === 'Triggers') existingSections.KeyProfiles = value;
    }
    return existingSections;
  }

  /** Returns the changes that the named resets make, or those of all resets if there are no names. */
  #resetChanges(slot: Slot, names: string | string[] | undefined): PlainObject {
    const profile = this.profile(slot) as Profile | undefined;
    if (!profile) return {};
    const requestedNames = names?.length ? [names].flat() : Object.keys(this.resets);
    const knownNames = requestedNames.filter((name) => Object.hasOwn(this.resets, name));
    const changes: PlainObject = {};
    // Several resets can change different parts of the same section, so their changes are merged.
    for (const name of knownNames) deepAssign(changes, this.resets[name]!(profile));
    return changes;
  }

  /**
   * Changes a profile in the store at once, and then on the controller. Resolves to true if the controller has accepted
   * all values. Without `showMessage`, the caller tells the player about a failure.
   */
  async #apply(
    slot: Slot,
    prepare: () => PreparedChange,
    showMessage: (message: string) => void = () => undefined,
  ): Promise<boolean> {
    try {
      if (!this.profile(slot)) throw new Error(`Slot ${slot} has not been read`);
      const { newValues, isComplete, send } = prepare();
      const change = { deviceId: this.deviceId, profileIndex: slot, payload: newValues };
      appStore.dispatch('updateProfileProperties', change);
      const isAccepted = await send();
      // Some values can only be sent together with others, which the controller hasn't reported.
      if (!isComplete) showMessage(failureMessages.suggestReset);
      else if (!isAccepted) showMessage(failureMessages.suggestReconnecting);
      return isAccepted && isComplete;
    } catch (error) {
      log.error('profile not changed', this.deviceId, slot, error);
      resyncPages();
      // Usually, `prepare` has thrown because of an invalid value.
      showMessage(failureMessages.invalidValues);
      return false;
    }
  }
}
