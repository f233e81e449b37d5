import { deviceRequests, type PayloadOf, type RequestName } from '#common/messages.ts';
import { isRecord } from '#common/plain-data.ts';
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

interface Route<Payload> {
  /** The event that the driver receives the request as. */
  event: {
    [Event in DeviceEventName]: Payload extends DeviceEvents[Event] ? Event : never;
  }[DeviceEventName];
  /** What is logged of the request. Requests without this aren't logged. */
  toLogEntry?: (request: Payload) => unknown;
}

/** The requests that are forwarded to the device's driver unchanged. */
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
  CalibrateRequest: { event: 'reqToCalibrate' },
  FirmwareUpdateRequest: { event: 'reqDfu', toLogEntry: (request) => request },
};

const RESET_FAILED: OperationResult = { success: false, messageKey: 'ResetToDefaultFailed' };

const hasDeviceId = (request: unknown): request is { deviceId: string } =>
  isRecord(request) && typeof request.deviceId === 'string' && request.deviceId !== '';

/**
 * Sets the handler of a request to one device. Requests without a device id are errors of the page, and are dropped.
 */
function onDeviceRequest<Name extends RequestName>(
  name: Name,
  handler: (request: PayloadOf<Name> & { deviceId: string }) => void,
): void {
  onRequest(name, (request) => {
    if (hasDeviceId(request)) handler(request);
    else log.warn(`${name} without a device dropped`);
  });
}

function registerRoute(name: RequestName, { event, toLogEntry }: Route<never>): void {
  const handler = (request: { deviceId: string }): void => {
    if (toLogEntry) log.info(event, toLogEntry(request as never));
    deviceEventEmitter.emitAny(event, request.deviceId, request);
  };
  onDeviceRequest(name, handler);
}

/**
 * Forwards a request to the driver, as the event that the page names. Events that aren't meant for pages are refused.
 */
function forwardDeviceRequest({ requestType, deviceId, payload }: PayloadOf<'DeviceRequest'>): void {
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

/** Lets the controller vibrate for a second, so that the player sees which one it is. */
function identify({ deviceId }: PayloadOf<'IdentifyRequest'>): void {
  log.debug('identify', deviceId);
  deviceEventEmitter.emitDevice('vibrate', deviceId, { left: 255, right: 255, duration: 1000 });
}

/** Requests the light colours of the first device, whatever the page's request contains. */
function requestLightColours(request: unknown): void {
  const [firstDevice] = appStore.getters.getDevices;
  if (firstDevice) deviceEventEmitter.emitDevice('reqGetRgbState', firstDevice.deviceId, request);
}

/** Resets a profile, and resolves to the driver's result. Without a driver for the device, the reset has failed. */
async function resetWithResult(
  request: PayloadOf<'ProfileResetWithResultRequest'>,
): Promise<OperationResult> {
  log.info('resetProfile with result', request);
  const listeners = hasDeviceId(request) ? deviceEventEmitter.resetListeners(request.deviceId) : [];
  if (!listeners.length) {
    log.warn('no listener found for resetProfile', request);
    return RESET_FAILED;
  }
  try {
    let result: Partial<OperationResult> | undefined;
    for (const listener of listeners) {
      result = await listener(request);
      if (result?.success === false) break;
    }
    return { success: true, ...result };
  } catch (error) {
    log.error('resetProfile failed', error);
    return RESET_FAILED;
  }
}

function setCalibrationState({ deviceId, state }: PayloadOf<'CalibrationStateRequest'>): void {
  deviceCommander.setCalibrationState(deviceId, state);
}

export function registerDriverRequests(): void {
  for (const [name, route] of Object.entries(routes)) registerRoute(name as RequestName, route);
  onDeviceRequest('DeviceRequest', forwardDeviceRequest);
  onDeviceRequest('ProfileSaveRequest', saveProfile);
  onDeviceRequest('IdentifyRequest', identify);
  onDeviceRequest('CalibrationStateRequest', setCalibrationState);
  onDeviceRequest('ReturnToAppModeRequest', ({ deviceId }) => deviceCommander.exitAppMode(deviceId));
  onRequest('LedSyncRequest', requestLightColours);
  onQuestion('ProfileResetWithResultRequest', resetWithResult);
}
