import { deviceRequests, type PayloadOf, type RequestName } from '#common/messages.ts';
import { isPlainObject } from '#common/plain-data.ts';
import type { OperationResult } from '#common/records/reports.ts';
import { deviceCommander } from '../hid/device-commander.ts';
import { appStore } from '../store/app-store.ts';
import { log } from '../support/log.ts';
import {
  deviceEventEmitter,
  deviceEventName,
  type DeviceEventName,
  type DeviceEvents,
} from '../events/event-channels.ts';
import { onQuestion, onRequest } from '../page/page-channel.ts';

/** How a request from the page reaches the driver of its device. */
interface Route<Payload> {
  /** The device event that carries the request. */
  event: {
    [Event in DeviceEventName]: Payload extends DeviceEvents[Event] ? Event : never;
  }[DeviceEventName];
  /** Returns what the log shows of a request. Requests without this function aren't logged. */
  toLogEntry?: (request: Payload) => unknown;
}

/** These requests are forwarded to the device's driver unchanged. */
const routes: { [Name in RequestName]?: Route<PayloadOf<Name>> } = {
  ProfileSlotRequest: { event: 'reqSwitchProfile', toLogEntry: (request) => request },
  ProfileSectionRequest: {
    event: 'reqSetProfileByProperty',
    toLogEntry: ({ deviceId, profileIndex, propertyName, properties = {} }) => ({
      deviceId,
      profileIndex,
      sections: propertyName ?? Object.keys(properties),
    }),
  },
  ProfileResetRequest: { event: 'resetProfile', toLogEntry: (request) => request },
  VibrationRequest: { event: 'vibrate' },
  LightStatusRequest: { event: 'reqSetLightStatus' },
  CalibrateRequest: { event: 'reqToCalibrate', toLogEntry: (request) => request },
  FirmwareUpdateRequest: { event: 'reqDfu', toLogEntry: (request) => request },
};

const RESET_FAILED: OperationResult = { success: false, messageKey: 'ResetToDefaultFailed' };

const hasDeviceId = (request: unknown): request is { deviceId: string } =>
  isPlainObject(request) && typeof request.deviceId === 'string' && request.deviceId !== '';

/** Sets the handler of a request for a device. A request that names no device is dropped. */
function onDeviceRequest<Name extends RequestName>(
  name: Name,
  handler: (request: PayloadOf<Name> & { deviceId: string }) => void,
): void {
  onRequest(name, (request) => {
    if (hasDeviceId(request)) handler(request);
    else log.warn(`${name} without a device dropped`);
  });
}

/** Makes requests with this name reach the drivers as device events. */
function forwardToDrivers(name: RequestName, { event, toLogEntry }: Route<never>): void {
  const forward = (request: { deviceId: string }): void => {
    if (toLogEntry) log.info(event, toLogEntry(request as never));
    deviceEventEmitter.emitAny(event, request.deviceId, request);
  };
  onDeviceRequest(name, forward);
}

/** Emits the device event that `requestType` names. Pages can only use those in `deviceRequests`. */
function emitRequestedEvent({ requestType, deviceId, payload }: PayloadOf<'DeviceRequest'>): void {
  if (!Object.hasOwn(deviceRequests, requestType)) {
    log.warn('DeviceRequest of an unknown type dropped', requestType);
    return;
  }
  log.debug(deviceEventName(requestType, deviceId));
  deviceEventEmitter.emitAny(requestType, deviceId, payload);
}

/** Replaces the whole profile in the first slot. */
function saveProfile({ deviceId, profile }: PayloadOf<'ProfileSaveRequest'>): void {
  log.info('saveProfile', { deviceId, profileIndex: 1 });
  deviceCommander.saveProfile(deviceId, profile, 1);
}

/** Makes a controller vibrate, to show the player which one it is. */
function identify({ deviceId }: PayloadOf<'IdentifyRequest'>): void {
  log.debug('identify', deviceId);
  deviceEventEmitter.emitDevice('vibrate', deviceId, { left: 255, right: 255, duration: 1000 });
}

/** Asks the first controller for the colours of its lights, whichever device the request names. */
function requestLightColours(request: unknown): void {
  const [firstDevice] = appStore.getters.getDevices;
  if (firstDevice) deviceEventEmitter.emitDevice('reqGetRgbState', firstDevice.deviceId, request);
}

/** Resets a profile, and tells the page the result. If no driver can reset it, that counts as a failure. */
async function resetWithResult(
  request: PayloadOf<'ProfileResetWithResultRequest'>,
): Promise<OperationResult> {
  log.info('resetProfile with result', request);
  const resetFunctions = hasDeviceId(request) ? deviceEventEmitter.resetListeners(request.deviceId) : [];
  if (!resetFunctions.length) {
    log.warn('no listener found for resetProfile', request);
    return RESET_FAILED;
  }
  try {
    let result: OperationResult = { success: true };
    for (const reset of resetFunctions) {
      // A driver that returns no result has succeeded.
      result = { success: true, ...(await reset(request)) };
      if (result.success === false) break;
    }
    return result;
  } catch (error) {
    log.error('resetProfile failed', error);
    return RESET_FAILED;
  }
}

function setCalibrationState({ deviceId, state }: PayloadOf<'CalibrationStateRequest'>): void {
  deviceCommander.setCalibrationState(deviceId, state);
}

export function registerDriverRequests(): void {
  for (const [name, route] of Object.entries(routes)) forwardToDrivers(name as RequestName, route);
  // The other requests need code of their own.
  onDeviceRequest('DeviceRequest', emitRequestedEvent);
  onDeviceRequest('ProfileSaveRequest', saveProfile);
  onDeviceRequest('IdentifyRequest', identify);
  onDeviceRequest('CalibrationStateRequest', setCalibrationState);
  onDeviceRequest('ReturnToAppModeRequest', ({ deviceId }) => deviceCommander.exitAppMode(deviceId));
  onRequest('LedSyncRequest', requestLightColours);
  onQuestion('ProfileResetWithResultRequest', resetWithResult);
}
