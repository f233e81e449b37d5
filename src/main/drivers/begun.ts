import { isDeepStrictEqual } from 'node:util';
import { models, type ModelName } from '#common/models.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import type { DeviceEventName, DeviceEvents } from '../events/event-channels.ts';

/** What goes on in a controller from one request until another. */
interface Undertaking<Request> {
  isBegunBy(request: Request, device: DeviceRecord): boolean;
  /** The request that ends what this one begins. */
  endOf(request: Request, device: DeviceRecord): Request;
  /** What that request is called, where it is none of the same. */
  readonly endEvent?: DeviceEventName;
  /** It can also end by itself, or by other requests. */
  isOver?(device: DeviceRecord): boolean;
}

const [START_CALIBRATION, LEAVE_CALIBRATION] = [0, 2] as const;
const recordingOf = ({ productType }: DeviceRecord) => models[productType as ModelName]?.recording;

const undertakings: { readonly [Event in DeviceEventName]?: Undertaking<DeviceEvents[Event]> } = {
  vibrate: {
    isBegunBy: ({ left, right }) => left + right > 0,
    endOf: () => ({ left: 0, right: 0, duration: 0 }),
  },
  reqSetMacroRecordStatus: {
    isBegunBy: ({ recordState }, device) => recordState === recordingOf(device)?.start,
    endOf: ({ key }, device) => ({ key, recordState: recordingOf(device)!.leave }),
  },
  reqToCalibrate: {
    isBegunBy: ({ calType }) => calType === START_CALIBRATION,
    endOf: ({ deviceId }) => ({ deviceId, calType: LEAVE_CALIBRATION }),
  },
  reqSetLightStatus: {
    isBegunBy: ({ isPlaying }) => !isPlaying,
    endOf: (request) => ({ ...request, isPlaying: true }),
  },
  reqSetNotifyType: {
    isBegunBy: ({ isTestMode }) => !!isTestMode,
    endOf: () => ({ isTestMode: false }),
  },
  /** The layer is held open only for the page that maps its keys. */
  reqSwitchProfile: {
    isBegunBy: ({ profileIndex }) => profileIndex === 'Shift',
    endOf: (request) => request,
    endEvent: 'reqBackToLastProfile',
    isOver: ({ currentProfileIndex }) => currentProfileIndex !== 'Shift',
  },
};

/** Whether such requests begin or end something. */
export const canBegin = (event: DeviceEventName): boolean => event in undertakings;

/** A request to one device, with what it is called. */
export interface Ending {
  event: DeviceEventName;
  request: unknown;
}

interface Begun extends Ending {
  /** Undefined once the controller was pulled out: another one can come by its way, and it by another. */
  deviceId?: string;
  productType: string;
}

const begun = new Set<Begun>();

/** Keeps in mind what such a request begins. Call the result once the controller has taken it. */
export function noteRequest(device: DeviceRecord, event: DeviceEventName, request: unknown): () => void {
  const undertaking = undertakings[event] as Undertaking<unknown>;
  const { deviceId, productType } = device;
  const before = [...begun].filter((one) => one.deviceId === deviceId && one.event === event);
  const forget = (): void => before.forEach((one) => begun.delete(one));
  if (!undertaking.isBegunBy(request, device)) return forget;
  forget();
  begun.add({ deviceId, productType, event, request: undertaking.endOf(request, device) });
  return () => undefined;
}

/** What is left in a controller that was pulled out is ended in each of its model that comes. */
export function noteLeaving(deviceId: string): void {
  for (const one of [...begun].filter((one) => one.deviceId === deviceId)) {
    begun.delete(one);
    const left = { ...one, deviceId: undefined };
    if (![...begun].some((other) => isDeepStrictEqual(other, left))) begun.add(left);
  }
}

/** What ends all that still goes on in a controller, or may go on since it was pulled out. */
export function endingsFor(device: DeviceRecord): Ending[] {
  const isIn = ({ deviceId, productType }: Begun): boolean =>
    deviceId ? deviceId === device.deviceId : productType === device.productType;
  return [...begun]
    .filter((one) => isIn(one) && !undertakings[one.event]!.isOver?.(device))
    .map(({ event, request }) => ({ event: undertakings[event]!.endEvent ?? event, request }));
}
