import { clipboard } from 'electron';
import type { ClipboardResult, DeviceRequestPayloads } from '#common/messages.ts';
import type { ModelName } from '#common/models.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { log } from '../../support/log.ts';
import { appManifest } from '../../support/manifest.ts';
import type { Requests } from '../live-driver.ts';
import type { ProfileEditor } from '../profile-editor.ts';
import { ClipboardFailure } from './clipboard-failure.ts';
import { decodeText, diffIn, encodePacket, schemaVersion, untoldIn } from './profile-clipboard-packet.ts';
import { buildDiff, PastedProfile, untoldPaths, without } from './profile-diff.ts';

/** Profiles travel as what differs from the model's defaults. What these lack, such as the name, stays at home. */
export interface ClipboardFormat {
  readonly productType: ModelName;
  getDefaultProfile(): PlainRecord;
}

const isNumbered = (slot: ProfileSlot | undefined): slot is ProfileSlot =>
  slot !== undefined && slot !== 'Shift';

type Operation = (slot: ProfileSlot, profile: PlainRecord) => void | Promise<void>;

/** Copies a device's profiles as text, and pastes them. */
export function createProfileClipboardService(
  deviceId: string,
  editor: Pick<ProfileEditor, 'slot' | 'profile' | 'change'>,
  { productType, getDefaultProfile }: ClipboardFormat,
): Requests {
  function logDiff(operation: 'Export' | 'Import', profileIndex: ProfileSlot, diff: PlainRecord): void {
    const keyCount = Object.keys(diff).length;
    log.info(`[ProfileClipboard][${operation}]`, { productType, profileIndex, schemaVersion, keyCount });
  }

  function copy(slot: ProfileSlot, profile: PlainRecord): void {
    const base = getDefaultProfile();
    const diff = buildDiff(base, profile);
    logDiff('Export', slot, diff);
    const { version: appVer } = appManifest;
    const untold = untoldPaths(base, profile);
    const packet = { v: schemaVersion, appVer, productType, ts: Date.now(), diff };
    clipboard.writeText(encodePacket(untold.length ? { ...packet, untold } : packet));
  }

  async function paste(slot: ProfileSlot): Promise<void> {
    const copied = decodeText(clipboard.readText());
    const diff = diffIn(copied, productType);
    logDiff('Import', slot, diff);
    const { profile, droppedPaths } = new PastedProfile(productType, getDefaultProfile(), diff);
    if (droppedPaths.length) log.warn('[ProfileClipboard][ImportDroppedUnknownFields]', droppedPaths);
    const isTaken = await editor.change(slot, without(untoldIn(copied), profile));
    deviceEventEmitter.emit('reqSyncProfile');
    if (!isTaken) throw new ClipboardFailure('ApplyImportFailed');
  }

  /** The Shift layer is neither copied nor pasted. */
  async function run(operation: Operation, wished: ProfileSlot | undefined): Promise<ClipboardResult> {
    const slot = [wished, editor.slot].find(isNumbered) ?? 1;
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

  const requestFor =
    (operation: Operation, eventName: 'ProfileClipboardExportResult' | 'ProfileClipboardImportResult') =>
    async ({ profileIndex }: DeviceRequestPayloads['reqExportProfileClipboard'] = {}): Promise<void> => {
      const payload = await run(operation, profileIndex);
      deviceEventEmitter.emit('deviceEventForward', { deviceId, eventName, payload });
    };

  return {
    reqExportProfileClipboard: requestFor(copy, 'ProfileClipboardExportResult'),
    reqImportProfileClipboard: requestFor(paste, 'ProfileClipboardImportResult'),
  };
}
