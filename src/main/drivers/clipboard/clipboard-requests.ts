import type { ProfileSlot } from '#common/records/profile.ts';
import { deviceEventEmitter } from '../../events/event-channels.ts';
import { createProfileClipboardService } from './profile-clipboard-service.ts';
import type { PlainRecord } from '#common/plain-data.ts';
import type { Requests } from '../live-driver.ts';
import type { ProfileEditor } from '../profile-editor.ts';

const isNumbered = (slot: ProfileSlot | undefined): slot is ProfileSlot =>
  slot !== undefined && slot !== 'Shift';

/** Profiles travel as what differs from the model's defaults. */
export interface ClipboardFormat {
  readonly productType: string;
  getDefaultProfile(): PlainRecord;
}

/** Brings a device's profiles to the clipboard and back. Each keeps its own name. */
export function clipboardRequests(
  deviceId: string,
  editor: ProfileEditor,
  { productType, getDefaultProfile }: ClipboardFormat,
): Requests {
  const service = createProfileClipboardService({
    productType,
    getDefaultModel: getDefaultProfile,
    resolveProfileIndex: ({ profileIndex }) => [profileIndex, editor.slot].find(isNumbered) ?? 1,
    getCurrentModel: (slot) => editor.profile(slot),
    prepareExportModel: ({ currentModel: { ProfileName: _, ...sections } }) => sections,
    finalizeImportedModel: ({ mergedModel, currentModel: { ProfileName } }) => ({
      ...mergedModel,
      ProfileName,
    }),
    async applyImportedModel({ finalModel, profileIndex }) {
      const isTaken = await editor.change(profileIndex, finalModel);
      deviceEventEmitter.emit('reqSyncProfile');
      if (!isTaken) throw new Error('The controller has not taken the profile');
    },
    emitResult: (success, errorCode, kind) =>
      deviceEventEmitter.emit('deviceEventForward', {
        deviceId,
        eventName: kind === 'export' ? 'ProfileClipboardExportResult' : 'ProfileClipboardImportResult',
        payload: { success, errorCode },
      }),
  });
  return {
    reqExportProfileClipboard: (request) => service.exportToClipboard(request),
    reqImportProfileClipboard: (request) => service.importFromClipboard(request),
  };
}
