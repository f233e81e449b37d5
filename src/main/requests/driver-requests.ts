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
  event: {
    [Event in DeviceEventName]: Payload extends DeviceEvents[Event] ? Event : never;
  }[DeviceEventName];
  /** What the log shows of the request; without it there is no line. */
  logged?: (request: Payload) => unknown;
}

/** Requests that the device's driver gets whole, under the name of an event. */
const routes: { [Name in RequestName]?: Route<PayloadOf<Name>> } = {
  ProfileSlotRequest: { event: 'reqSwitchProfile', logged: (request) => request },
  ProfileSectionRequest: {
    event: 'reqSetProfileByProperty',
    logged: ({ deviceId, profileIndex, propertyName, properties = {} }) => ({
      deviceId,
      profileIndex,
      sections: propertyName ?? Object.keys(properties),
    }),
  },
  ProfileResetRequest: { event: 'resetProfile', logged: (request) => request },
  VibrationRequest: { event: 'vibrate' },
  LightStatusRequest: { event: 'reqSetLightStatus' },
  CalibrateRequest: { event: 'reqToCalibrate' },
  FirmwareUpdateRequest: { event: 'reqDfu', logged: (request) => request },
};

const RESET_FAILED: OperationResult = { success: false, messageKey: 'ResetToDefaultFailed' };

const namesDevice = (request: unknown): request is { deviceId: string } =>
  isRecord(request) && typeof request.deviceId === 'string' && request.deviceId !== '';

/** The page may be wrong: what names no device reaches none. */
function onDeviceRequest<Name extends RequestName>(
  name: Name,
  handler: (request: PayloadOf<Name> & { deviceId: string }) => void,
): void {
  onRequest(name, (request) => {
    if (namesDevice(request)) handler(request);
    else log.warn(`${name} without a device dropped`);
  });
}

function passOn(name: RequestName, { event, logged }: Route<never>): void {
  const handler = (request: { deviceId: string }): void => {
    if (logged) log.info(event, logged(request as never));
    deviceEventEmitter.emitAny(event, request.deviceId, request);
  };
  onDeviceRequest(name, handler);
}

/** Only what pages may ask for: no page raises the main side's own events. */
function passPayloadOn({ requestType, deviceId, payload }: PayloadOf<'DeviceRequest'>): void {
  if (!Object.hasOwn(deviceRequests, requestType)) {
    log.warn('DeviceRequest of an unknown type dropped', requestType);
    return;
  }
  log.debug(deviceEventName(requestType, deviceId));
  deviceEventEmitter.emitAny(requestType, deviceId, payload);
}

function saveProfile({ deviceId, profile }: PayloadOf<'ProfileSaveRequest'>): void {
  log.info('saveProfile', { deviceId, profileIndex: 1 });
  deviceCommander.saveProfile(deviceId, profile, 1);
}

function identify({ deviceId }: PayloadOf<'IdentifyRequest'>): void {
  log.debug('identify', deviceId);
  deviceEventEmitter.emitDevice('vibrate', deviceId, { left: 255, right: 255, duration: 1000 });
}

function syncLights(request: unknown): void {
  const [first] = appStore.getters.getDevices;
  if (first) deviceEventEmitter.emitDevice('reqGetRgbState', first.deviceId, request);
}

async function resetWithResult(
  request: PayloadOf<'ProfileResetWithResultRequest'>,
): Promise<OperationResult> {
  log.info('resetProfile with result', request);
  const listeners = namesDevice(request) ? deviceEventEmitter.resetListeners(request.deviceId) : [];
  if (!listeners.length) {
    log.warn('no listener found for resetProfile', request);
    return RESET_FAILED;
  }
  try {
    let answer: Partial<OperationResult> | undefined;
    for (const listener of listeners) {
      answer = await listener(request);
      if (answer?.success === false) break;
    }
    return { success: true, ...answer };
  } catch (error) {
    log.error('resetProfile failed', error);
    return RESET_FAILED;
  }
}

function setCalibrationState({ deviceId, state }: PayloadOf<'CalibrationStateRequest'>): void {
  deviceCommander.setCalibrationState(deviceId, state);
}

export function registerDriverRequests(): void {
  for (const [name, route] of Object.entries(routes)) passOn(name as RequestName, route);
  onDeviceRequest('DeviceRequest', passPayloadOn);
  onDeviceRequest('ProfileSaveRequest', saveProfile);
  onDeviceRequest('IdentifyRequest', identify);
  onDeviceRequest('CalibrationStateRequest', setCalibrationState);
  onDeviceRequest('ReturnToAppModeRequest', ({ deviceId }) => deviceCommander.exitAppMode(deviceId));
  onRequest('LedSyncRequest', syncLights);
  onQuestion('ProfileResetWithResultRequest', resetWithResult);
}
