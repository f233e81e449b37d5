import { onScopeDispose } from 'vue';
import type {
  DeviceRequest,
  DeviceRequestPayloads,
  DeviceRequestType,
  NoticeName,
  PayloadArguments,
  PayloadOf,
  RequestName,
} from '#common/messages.ts';
import { isRecord, type PlainRecord } from '#common/plain-data.ts';
import type { OperationResult } from '#common/records/reports.ts';
import { bridge } from '../platform.ts';
import type { ProfileAddress } from '../store/edits.ts';
import { store } from '../store/store.ts';
import { finishEdits } from './delayed-save.ts';
import { toPlain } from '../utils/to-plain.ts';
import { EventBus } from './buses.ts';

/** Requests that use the saved profile or switch the slot: pending edits are sent before them. */
const requestsAfterSaving = new Set<RequestName | DeviceRequestType>([
  'ProfileSlotRequest',
  'ProfileSaveRequest',
  'WindowCloseRequest',
  'QuitRequest',
  'reqBackToLastProfile',
  'syncFromMasterProfile',
  'reqExportProfileClipboard',
  'reqImportProfileClipboard',
  'reqSetMacroRecordStatus',
]);

const requestsReplacingProfile = new Set<DeviceRequestType>([
  'syncFromMasterProfile',
  'reqImportProfileClipboard',
]);

/** Edits of a profile are sent by `saveEdit` instead, which also shows them in all views. */
type RequestWithoutEdits = Exclude<RequestName, 'ProfileSectionRequest'>;

export const rendererIpc = {
  send<Name extends RequestWithoutEdits>(name: Name, ...payload: PayloadArguments<Name>): void {
    if (requestsAfterSaving.has(name)) finishEdits();
    bridge.send(name, ...(toPlain(payload) as PayloadArguments<Name>));
  },

  /** Switches the slot. All pages show it at once, as the player's next edit is meant for it. */
  openSlot(choice: PayloadOf<'ProfileSlotRequest'>): void {
    rendererIpc.send('ProfileSlotRequest', choice);
    void store.applyOptimistically('setDeviceProfileIndex', choice);
  },

  /** Sends a request to the driver of one controller. */
  sendCommonReq<Type extends DeviceRequestType>(
    requestType: Type,
    deviceId: string,
    ...[payload]: [DeviceRequestPayloads[Type]] extends [void] ? [] : [payload: DeviceRequestPayloads[Type]]
  ): void {
    if (requestsAfterSaving.has(requestType)) finishEdits();
    if (requestsReplacingProfile.has(requestType)) EventBus.emit('ProfileReplaced');
    bridge.send('DeviceRequest', toPlain({ requestType, deviceId, payload: payload ?? {} }) as DeviceRequest);
  },

  /**
   * Resets the named sections of a profile, or all if the list is empty. A record sets its fields to its values
   * instead.
   */
  resetProfile(
    { deviceId, slot: profileIndex }: ProfileAddress,
    sectionsOrValues: string[] | PlainRecord,
  ): Promise<OperationResult> {
    finishEdits();
    const request = isRecord(sectionsOrValues)
      ? { properties: sectionsOrValues }
      : { type: sectionsOrValues };
    return bridge.ask('ProfileResetWithResultRequest', toPlain({ deviceId, profileIndex, ...request }));
  },
};

/** For views: listens until the view is unmounted. */
export function onNotice<Name extends NoticeName>(
  name: Name,
  listener: (payload: PayloadOf<Name>) => void,
): void {
  onScopeDispose(bridge.on(name, listener));
}
