import { clipboard } from 'electron';
import type { ClipboardResult, DeviceRequestPayloads } from '#common/messages.ts';
import type { ModelName } from '#common/models.ts';
import type { PlainObject } from '#common/plain-data.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import { appManifest } from '../../support/manifest.ts';
import type { RequestHandlers } from '../live-driver.ts';
import { resyncPages, type ProfileEditor } from '../profile-editor.ts';
import { ClipboardFailure } from './clipboard-failure.ts';
import {
  decodeText,
  diffIn,
  encodePacket,
  schemaVersion,
  unreportedPathsIn,
} from './profile-clipboard-packet.ts';
import { applyDiff, buildDiff, unreportedPaths, withoutPaths } from './profile-diff.ts';

/** How the profiles of a model are copied. They can only be pasted into controllers of the same model. */
export interface ClipboardFormat {
  readonly productType: ModelName;
  /**
   * Returns the model's default profile. Copied texts only have the settings that differ from it. Settings that it
   * lacks, such as the profile's name, are never copied.
   */
  getDefaultProfile(): PlainObject;
}

const isNumberedSlot = (slot: ProfileSlot | undefined): slot is ProfileSlot =>
  slot !== undefined && slot !== 'Shift';

type Operation = (slot: ProfileSlot, profile: PlainObject) => void | Promise<void>;

export function createProfileClipboardService(
  deviceId: string,
  editor: Pick<ProfileEditor, 'slot' | 'profile' | 'change'>,
  { productType, getDefaultProfile }: ClipboardFormat,
): RequestHandlers {
  function logDiff(operation: 'Export' | 'Import', profileIndex: ProfileSlot, diff: PlainObject): void {
    const keyCount = Object.keys(diff).length;
    log.info(`[ProfileClipboard][${operation}]`, { productType, profileIndex, schemaVersion, keyCount });
  }

  function copy(slot: ProfileSlot, profile: PlainObject): void {
    const defaults = getDefaultProfile();
    const diff = buildDiff(defaults, profile);
    logDiff('Export', slot, diff);
    // The text lists the settings that the controller hasn't reported. Otherwise, they would be pasted as defaults.
    const unreported = unreportedPaths(defaults, profile);
    const packet = {
      v: schemaVersion,
      appVer: appManifest.version,
      productType,
      ts: Date.now(),
      diff,
      ...(unreported.length > 0 && { untold: unreported }),
    };
    clipboard.writeText(encodePacket(packet));
  }

  /** Pastes the copied profile. Throws if it's from another model, or if the controller doesn't accept it. */
  async function paste(slot: ProfileSlot): Promise<void> {
    const decoded = decodeText(clipboard.readText());
    const diff = diffIn(decoded, productType);
    logDiff('Import', slot, diff);
    const { profile, droppedPaths } = applyDiff(productType, getDefaultProfile(), diff);
    if (droppedPaths.length) log.warn('[ProfileClipboard][ImportDroppedUnknownFields]', droppedPaths);
    // `profile` has the defaults for all settings that the text lacks. But those that the other controller hadn't
    // reported are unknown, so this controller keeps its own.
    const changes = withoutPaths(profile, unreportedPathsIn(decoded));
    const isAccepted = await editor.change(slot, changes);
    // The pages have to show what the store has now, whether the controller has accepted the profile or not.
    resyncPages();
    if (!isAccepted) throw new ClipboardFailure('ApplyImportFailed');
  }

  const operations: Record<'copy' | 'paste', Operation> = { copy, paste };

  /** Copies or pastes a profile. If that fails, the result has the code of a message for the player. */
  async function runOperation(
    name: keyof typeof operations,
    requestedSlot: ProfileSlot | undefined,
  ): Promise<ClipboardResult> {
    // The Shift layer can't be copied or pasted. If it's requested, the slot that the pages show takes its place.
    const slot = [requestedSlot, editor.slot].find(isNumberedSlot) ?? 1;
    try {
      const profile = editor.profile(slot);
      if (!profile) throw new ClipboardFailure('ProfileNotFound');
      await operations[name](slot, profile);
      return { success: true, errorCode: '' };
    } catch (error) {
      log.error(`[ProfileClipboard][${name} failed]`, error);
      // All other errors mean that the text can't be decoded.
      const errorCode = error instanceof ClipboardFailure ? error.code : 'DecodeFailed';
      return { success: false, errorCode };
    }
  }

  const createHandler =
    (
      name: keyof typeof operations,
      eventName: 'ProfileClipboardExportResult' | 'ProfileClipboardImportResult',
    ) =>
    async ({ profileIndex }: DeviceRequestPayloads['reqExportProfileClipboard'] = {}): Promise<void> => {
      const payload = await runOperation(name, profileIndex);
      deviceEventEmitter.emit('deviceEventForward', { deviceId, eventName, payload });
    };

  return {
    reqExportProfileClipboard: createHandler('copy', 'ProfileClipboardExportResult'),
    reqImportProfileClipboard: createHandler('paste', 'ProfileClipboardImportResult'),
  };
}
