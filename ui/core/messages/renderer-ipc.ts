import { onScopeDispose } from 'vue';
import type {
  DeviceRequest,
  DeviceRequestPayloads,
  DeviceRequestType,
  NoticeName,
  PayloadArguments,
  PayloadOf,
  ProfileResetRequest,
  RequestName,
} from '#common/messages.ts';
import type { ProfileSlot } from '#common/records/profile.ts';
import { findDevice } from '#common/store/devices.ts';
import { bridge } from '../platform.ts';
import { store } from '../store/store.ts';
import type { ResetHolder } from './buses.ts';
import { memberNames, saveLater, sendWaitingSave } from './delayed-save.ts';
import { toPlain } from '../utils/to-plain.ts';

/** A save waits this long for the next edit. */
const WAIT = 300;

/** The saves that follow an edit, each with what tells its target. */
const targets = {
  ProfileSectionRequest: ({ propertyName, propertyValue, properties }) =>
    memberNames(properties ?? { [propertyName ?? '']: propertyValue }),
  KeyProfileRequest: ({ keyName, model }) => [keyName, memberNames(model)],
  ProfileSlotRequest: () => null,
} satisfies { [Name in RequestName]?: (payload: PayloadOf<Name>) => unknown };

type Save = keyof typeof targets;

/** These act on what has been saved, or on another slot. */
const afterSaving = new Set<RequestName | DeviceRequestType>([
  ...(Object.keys(targets) as Save[]),
  'ProfileSaveRequest',
  'WindowCloseRequest',
  'QuitRequest',
  'reqBackToLastProfile',
  'syncFromMasterProfile',
  'reqExportProfileClipboard',
  'reqImportProfileClipboard',
]);

const slotOf = (deviceId?: string): ProfileSlot | undefined =>
  findDevice(store.state.AppModel, deviceId)?.currentProfileIndex;

export const rendererIpc = {
  send<Name extends RequestName>(name: Name, ...payload: PayloadArguments<Name>): void {
    if (afterSaving.has(name)) sendWaitingSave();
    bridge.send(name, ...(toPlain(payload) as PayloadArguments<Name>));
  },

  /**
   * Sends the last of a burst. The payload is read when it leaves, so a page may go on editing it.
   * The edit belongs to the slot that is open now, also when another one is by then.
   */
  sendDebounced<Name extends Save>(name: Name, payload: PayloadOf<Name>, wait = WAIT): void {
    const { deviceId } = payload;
    const slot = slotOf(deviceId);
    const target = (targets[name] as (payload: PayloadOf<Name>) => unknown)(payload);
    const leave = (): void => {
      const edited = slot === slotOf(deviceId) ? {} : { profileIndex: slot };
      bridge.send(name, ...([toPlain({ ...edited, ...payload })] as PayloadArguments<Name>));
    };
    saveLater([name, deviceId, slot, target], leave, wait);
  },

  /** Asks something of one device's driver. */
  sendCommonReq<Type extends DeviceRequestType>(
    requestType: Type,
    deviceId: string,
    ...[payload]: [DeviceRequestPayloads[Type]] extends [void] ? [] : [payload: DeviceRequestPayloads[Type]]
  ): void {
    if (afterSaving.has(requestType)) sendWaitingSave();
    bridge.send('DeviceRequest', toPlain({ requestType, deviceId, payload: payload ?? {} }) as DeviceRequest);
  },

  /** Gives the pending answer to whoever asked for the reset. */
  sendResetProfile(
    holder: ResetHolder,
    deviceId: string,
    fields: Omit<ProfileResetRequest, 'deviceId'>,
  ): void {
    sendWaitingSave();
    holder.promise = bridge.ask('ProfileResetWithResultRequest', { ...fields, deviceId });
  },
};

/** For views: listens until the view goes. */
export function onNotice<Name extends NoticeName>(
  name: Name,
  listener: (payload: PayloadOf<Name>) => void,
): void {
  onScopeDispose(bridge.on(name, listener));
}
