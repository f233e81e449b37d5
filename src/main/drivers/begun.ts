import { readFileSync } from 'node:fs';
import { isDeepStrictEqual } from 'node:util';
import { models, type ModelName } from '#common/models.ts';
import { isRecord } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import type { DeviceEventName, DeviceEvents } from '../events/event-channels.ts';
import { DelayedFile } from '../store/delayed-file.ts';
import { log } from '../support/log.ts';

/** Whom the requests are for. Until a controller has been read, there is no more. */
export type Addressee = Pick<DeviceRecord, 'deviceId' | 'productType'> & Partial<DeviceRecord>;

/** What goes on in a controller from one request until another. */
interface Undertaking<Request> {
  isBegunBy(request: Request, device: Addressee): boolean;
  /** The request that ends what this one begins. */
  endOf(request: Request, device: Addressee): Request;
  /** What that request is called, where it is none of the same. */
  readonly endEvent?: DeviceEventName;
  /** It can also end by itself, or by other requests. */
  isOver?(device: Addressee): boolean;
}

const [START_CALIBRATION, LEAVE_CALIBRATION] = [0, 2] as const;
const recordingOf = ({ productType }: Addressee) => models[productType as ModelName]?.recording;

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
  /** Undefined for what was left in a controller: another one can come by its way, and it by another. */
  deviceId?: string;
  productType: string;
}

const begun = new Set<Begun>();
/** Of what was left, what a controller has come for. */
const taken = new WeakSet<Begun>();

/** What the next start of the program has to end if this one can't: by then, it is left in some controller. */
const textOf = (): string =>
  JSON.stringify(
    [...begun]
      .filter((one) => !taken.has(one))
      .map(({ productType, event, request }) => ({ productType, event, request })),
  );
let file: DelayedFile | undefined;
let text = '';

function keep(): void {
  if (text === (text = textOf())) return;
  file?.request();
}

/** Call once, before there are drivers. */
export function keepBegun(path: string): void {
  try {
    const left = [JSON.parse(readFileSync(path, 'utf8'))].flat().filter(isRecord) as unknown as Begun[];
    for (const one of left) if (Object.hasOwn(undertakings, one.event)) note({ ...one, deviceId: undefined });
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') log.warn('not known what was left', error);
  }
  text = textOf();
  file = new DelayedFile(path, textOf, (error) => log.error('not kept what is begun', error));
}

function note(one: Begun): Begun {
  const held = [...begun].find((other) => isDeepStrictEqual(other, one)) ?? one;
  begun.add(held);
  return held;
}
const begunIn = (deviceId: string, event?: DeviceEventName): Begun[] =>
  [...begun].filter((one) => one.deviceId === deviceId && one.event === (event ?? one.event));

/** Keeps in mind what such a request begins. Call the result once the controller has taken it. */
export function noteRequest(device: Addressee, event: DeviceEventName, request: unknown): () => void {
  const undertaking = undertakings[event] as Undertaking<unknown>;
  const { deviceId, productType } = device;
  const before = begunIn(deviceId, event);
  const forget = (): void => {
    for (const one of before) begun.delete(one);
    keep();
  };
  if (!undertaking.isBegunBy(request, device)) return forget;
  forget();
  note({ deviceId, productType, event, request: undertaking.endOf(request, device) });
  keep();
  return () => undefined;
}

/** The controller has ended it by itself. */
export function noteEnd(deviceId: string, event: DeviceEventName): void {
  for (const one of begunIn(deviceId, event)) begun.delete(one);
  keep();
}

export function noteLeaving(deviceId: string): void {
  for (const one of begunIn(deviceId)) {
    begun.delete(one);
    taken.delete(note({ ...one, deviceId: undefined }));
  }
  keep();
}

/** What is left in a controller that was pulled out may go on in each of its model that comes. */
export function noteArrival({ deviceId, productType }: Addressee): void {
  for (const one of [...begun]) {
    if (one.deviceId || one.productType !== productType) continue;
    taken.add(one);
    note({ ...one, deviceId });
  }
  keep();
}

/** What ends all that may go on in a controller. */
export const endingsFor = (device: Addressee): Ending[] =>
  begunIn(device.deviceId)
    .filter((one) => !undertakings[one.event]!.isOver?.(device))
    .map(({ event, request }) => ({ event: undertakings[event]!.endEvent ?? event, request }));
