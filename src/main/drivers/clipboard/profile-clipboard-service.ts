import { clipboard } from 'electron';
import type { ClipboardResult, DeviceRequestPayloads } from '#common/messages.ts';
import type { ModelName } from '#common/models.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import { appManifest } from '../../support/manifest.ts';
import type { RequestHandlers } from '../live-driver.ts';
import type { ProfileEditor } from '../profile-editor.ts';
import { ClipboardFailure } from './clipboard-failure.ts';
import {
  decodeText,
  diffIn,
  encodePacket,
  schemaVersion,
  unreportedPathsIn,
} from './profile-clipboard-packet.ts';
import { buildDiff, PastedProfile, unreportedPaths, withoutPaths } from './profile-diff.ts';

/**
 * The model whose profiles are copied. A copied text holds what differs from the default profile. Members that this
 * lacks, such as the profile's name, are never copied.
 */
export interface ClipboardFormat {
  readonly productType: ModelName;
  getDefaultProfile(): PlainRecord;
}

const isNumbered = (slot: ProfileSlot | undefined): slot is ProfileSlot =>
  slot !== undefined && slot !== 'Shift';

type Operation = (slot: ProfileSlot, profile: PlainRecord) => void | Promise<void>;

/** Creates the handlers that copy a controller's profiles to the clipboard and paste them from there. */
export function createProfileClipboardService(
  deviceId: string,
  editor: Pick<ProfileEditor, 'slot' | 'profile' | 'change'>,
  { productType, getDefaultProfile }: ClipboardFormat,
): RequestHandlers {
  function logDiff(operation: 'Export' | 'Import', profileIndex: ProfileSlot, diff: PlainRecord): void {
    const keyCount = Object.keys(diff).length;
    log.info(`[ProfileClipboard][${operation}]`, { productType, profileIndex, schemaVersion, keyCount });
  }

  function copy(slot: ProfileSlot, profile: PlainRecord): void {
    const defaults = getDefaultProfile();
    const diff = buildDiff(defaults, profile);
    logDiff('Export', slot, diff);
    const { version: appVer } = appManifest;
    const packet = { v: schemaVersion, appVer, productType, ts: Date.now(), diff };
    const untold = unreportedPaths(defaults, profile);
    clipboard.writeText(encodePacket(untold.length ? { ...packet, untold } : packet));
  }

  async function paste(slot: ProfileSlot): Promise<void> {
    const decoded = decodeText(clipboard.readText());
    const diff = diffIn(decoded, productType);
    logDiff('Import', slot, diff);
    const { profile, droppedPaths } = new PastedProfile(productType, getDefaultProfile(), diff);
    if (droppedPaths.length) log.warn('[ProfileClipboard][ImportDroppedUnknownFields]', droppedPaths);
    const isAccepted = await editor.change(slot, withoutPaths(unreportedPathsIn(decoded), profile));
    deviceEventEmitter.emit('reqSyncProfile');
    if (!isAccepted) throw new ClipboardFailure('ApplyImportFailed');
  }

  /** Runs the operation in the requested slot, or else in the one that is shown. The Shift layer can't be used. */
  async function run(operation: Operation, requestedSlot: ProfileSlot | undefined): Promise<ClipboardResult> {
    const slot = [requestedSlot, editor.slot].find(isNumbered) ?? 1;
    try {
      const profile = editor.profile(slot);
      if (!profile) throw new ClipboardFailure('ProfileNotFound');
      await operation(slot, profile);
      return { success: true, errorCode: '' };
    } catch (error) {
      log.error(`[ProfileClipboard][${operation.name} failed]`, error);
      return { success: false, errorCode: error instanceof ClipboardFailure ? error.code : 'DecodeFailed' };
    }
  }

  const createHandler =
    (operation: Operation, eventName: 'ProfileClipboardExportResult' | 'ProfileClipboardImportResult') =>
    async ({ profileIndex }: DeviceRequestPayloads['reqExportProfileClipboard'] = {}): Promise<void> => {
      const payload = await run(operation, profileIndex);
      deviceEventEmitter.emit('deviceEventForward', { deviceId, eventName, payload });
    };

  return {
    reqExportProfileClipboard: createHandler(copy, 'ProfileClipboardExportResult'),
    reqImportProfileClipboard: createHandler(paste, 'ProfileClipboardImportResult'),
  };
}
