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
import type { PlainObject } from '#common/plain-data.ts';
import type { OperationResult } from '#common/records/reports.ts';
import { bridge } from '../platform.ts';
import type { ProfileAddress } from '../store/edits.ts';
import { store } from '../store/store.ts';
import { finishEdits } from './delayed-save.ts';
import { toPlain } from '../utils/to-plain.ts';
import { EventBus } from './buses.ts';

/** These requests use the stored profile or switch the slot, so all pending edits are sent before them. */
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

/** These requests replace a profile. Views get the event `ProfileReplaced` before one of them is sent. */
const requestsReplacingProfile = new Set<DeviceRequestType>([
  'syncFromMasterProfile',
  'reqImportProfileClipboard',
]);

/** All requests except that for edits. `saveEdit` sends edits, and also shows them in all views. */
type RequestWithoutEdits = Exclude<RequestName, 'ProfileSectionRequest'>;

function requestReset(
  { deviceId, slot: profileIndex }: ProfileAddress,
  content: { type: string[] } | { properties: PlainObject },
): Promise<OperationResult> {
  // If pending edits were only sent after the reset, they would undo a part of it.
  finishEdits();
  return bridge.ask('ProfileResetWithResultRequest', toPlain({ deviceId, profileIndex, ...content }));
}

export const rendererIpc = {
  send<Name extends RequestWithoutEdits>(name: Name, ...payload: PayloadArguments<Name>): void {
    if (requestsAfterSaving.has(name)) finishEdits();
    bridge.send(name, ...(toPlain(payload) as PayloadArguments<Name>));
  },

  /** Opens a slot of a controller. The pages show it at once, since the player's next edit is meant for it. */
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

  /** Resets the listed sections, or the whole profile if the list is empty. */
  resetProfile: (address: ProfileAddress, sections: string[]): Promise<OperationResult> =>
    requestReset(address, { type: sections }),

  /** Resets settings to defaults that the driver doesn't know, but the page does. */
  resetProfileTo: (address: ProfileAddress, defaults: PlainObject): Promise<OperationResult> =>
    requestReset(address, { properties: defaults }),
};

/** For views: listens until the view is unmounted. */
export function onNotice<Name extends NoticeName>(
  name: Name,
  listener: (payload: PayloadOf<Name>) => void,
): void {
  onScopeDispose(bridge.on(name, listener));
}
