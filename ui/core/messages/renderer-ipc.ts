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
import type { ProfilePlace } from '../store/edits.ts';
import { store } from '../store/store.ts';
import { finishEdits } from './delayed-save.ts';
import { toPlain } from '../utils/to-plain.ts';
import { EventBus } from './buses.ts';

/** These act on what has been saved, or on another slot. */
const afterSaving = new Set<RequestName | DeviceRequestType>([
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

const replacing = new Set<DeviceRequestType>(['syncFromMasterProfile', 'reqImportProfileClipboard']);

/** What the player edits of a profile goes through `saveEdit`, so that no view misses it. */
type PlainRequest = Exclude<RequestName, 'ProfileSectionRequest'>;

export const rendererIpc = {
  send<Name extends PlainRequest>(name: Name, ...payload: PayloadArguments<Name>): void {
    if (afterSaving.has(name)) finishEdits();
    bridge.send(name, ...(toPlain(payload) as PayloadArguments<Name>));
  },

  /** All pages are there at once: what the player edits next is meant for it. */
  openSlot(choice: PayloadOf<'ProfileSlotRequest'>): void {
    rendererIpc.send('ProfileSlotRequest', choice);
    void store.foresee('setDeviceProfileIndex', choice);
  },

  /** Asks something of one device's driver. */
  sendCommonReq<Type extends DeviceRequestType>(
    requestType: Type,
    deviceId: string,
    ...[payload]: [DeviceRequestPayloads[Type]] extends [void] ? [] : [payload: DeviceRequestPayloads[Type]]
  ): void {
    if (afterSaving.has(requestType)) finishEdits();
    if (replacing.has(requestType)) EventBus.emit('ProfileReplaced');
    bridge.send('DeviceRequest', toPlain({ requestType, deviceId, payload: payload ?? {} }) as DeviceRequest);
  },

  /** Sets back sections, without names all of them, or what is given to these values. */
  resetProfile(
    { deviceId, slot: profileIndex }: ProfilePlace,
    what: string[] | PlainRecord,
  ): Promise<OperationResult> {
    finishEdits();
    const fields = isRecord(what) ? { properties: what } : { type: what };
    return bridge.ask('ProfileResetWithResultRequest', toPlain({ deviceId, profileIndex, ...fields }));
  },
};

/** For views: listens until the view goes. */
export function onNotice<Name extends NoticeName>(
  name: Name,
  listener: (payload: PayloadOf<Name>) => void,
): void {
  onScopeDispose(bridge.on(name, listener));
}
