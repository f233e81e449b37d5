import { clipboard } from 'electron';
import type { DeviceRequestPayloads } from '#common/messages.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import { appManifest } from '../../support/manifest.ts';
import { log } from '../../support/log.ts';
import { ClipboardFailure, type ClipboardErrorCode } from './clipboard-failure.ts';
import { decodeText, diffIn, encodePacket, schemaVersion } from './profile-clipboard-packet.ts';
import { buildDiff, mergeDiff } from './profile-diff.ts';

type ClipboardRequest = DeviceRequestPayloads['reqExportProfileClipboard'];

interface SlotModel {
  currentModel: PlainRecord;
  profileIndex: ProfileSlot;
}

/** What the driver of a device knows of its profiles. */
interface ProfileClipboardOptions {
  /** Only a profile of the same type can be pasted. */
  productType: string;
  resolveProfileIndex(request: ClipboardRequest): ProfileSlot;
  getCurrentModel(profileIndex: ProfileSlot): PlainRecord | undefined;
  /** Gives the values that a text doesn't mention. Never changed. */
  getDefaultModel(profileIndex: ProfileSlot): PlainRecord;
  /** Leaves out what must not travel. */
  prepareExportModel(slot: SlotModel): PlainRecord;
  /** Brings back what the slot keeps. */
  finalizeImportedModel(slot: SlotModel & { mergedModel: PlainRecord }): PlainRecord;
  /** Stores and writes the profile; throws or rejects when that fails. */
  applyImportedModel(imported: { finalModel: PlainRecord; profileIndex: ProfileSlot }): unknown;
  /** Called at the end of each operation. The code is empty on success. */
  emitResult(success: boolean, errorCode: ClipboardErrorCode | '', operation: 'export' | 'import'): void;
}

/** Every profile may have them, though no default does. */
const ownNames = ['ProfileName', 'ProfileId', 'ProfileIndex'];

const codeOf = (error: unknown): ClipboardErrorCode =>
  error instanceof ClipboardFailure ? error.code : 'DecodeFailed';

/** Copies a device's profiles as text and pastes them, as what differs from the model's default. */
export function createProfileClipboardService(options: ProfileClipboardOptions) {
  const { productType } = options;

  function slotOf(request: ClipboardRequest): SlotModel {
    const profileIndex = options.resolveProfileIndex(request);
    const currentModel = options.getCurrentModel(profileIndex);
    if (!currentModel) throw new ClipboardFailure('ProfileNotFound');
    return { currentModel, profileIndex };
  }

  function logDiff(operation: 'Export' | 'Import', profileIndex: ProfileSlot, diff: PlainRecord): void {
    const text = JSON.stringify(diff);
    const keyCount = Object.keys(diff).length;
    const size = { keyCount, jsonLength: text.length };
    log.info(`[ProfileClipboard][${operation}]`, { productType, profileIndex, schemaVersion, ...size });
    log.debug(`[ProfileClipboard][${operation}Diff]`, text);
  }

  function copy(request: ClipboardRequest): void {
    const slot = slotOf(request);
    const diff = buildDiff(options.getDefaultModel(slot.profileIndex), options.prepareExportModel(slot));
    logDiff('Export', slot.profileIndex, diff);
    const { version: appVer } = appManifest;
    clipboard.writeText(encodePacket({ v: schemaVersion, appVer, productType, ts: Date.now(), diff }));
  }

  function readCopied(request: ClipboardRequest) {
    const slot = slotOf(request);
    const { profileIndex } = slot;
    const diff = diffIn(decodeText(clipboard.readText()), productType);
    const defaultModel = options.getDefaultModel(profileIndex);
    const mergedModel = structuredClone(defaultModel);
    const droppedPaths = mergeDiff(mergedModel, diff, ownNames);
    if (droppedPaths.length) {
      const dropped = { productType, schemaVersion, droppedPaths };
      log.warn('[ProfileClipboard][ImportDroppedUnknownFields]', dropped);
    }
    logDiff('Import', profileIndex, buildDiff(defaultModel, mergedModel));
    return { finalModel: options.finalizeImportedModel({ ...slot, mergedModel }), profileIndex };
  }

  function failImport(error: unknown, code: ClipboardErrorCode): void {
    log.error('[ProfileClipboard][ImportFailed]', error);
    options.emitResult(false, code, 'import');
  }

  return {
    exportToClipboard(request: ClipboardRequest = {}): void {
      try {
        copy(request);
      } catch (error) {
        log.error('[ProfileClipboard][ExportFailed]', error);
        return options.emitResult(false, codeOf(error), 'export');
      }
      options.emitResult(true, '', 'export');
    },

    async importFromClipboard(request: ClipboardRequest = {}): Promise<void> {
      let imported;
      try {
        imported = readCopied(request);
      } catch (error) {
        return failImport(error, codeOf(error));
      }
      try {
        await options.applyImportedModel(imported);
      } catch (error) {
        return failImport(error, 'ApplyImportFailed');
      }
      options.emitResult(true, '', 'import');
    },
  };
}
