import { readFileSync } from 'node:fs';
import { isDeepStrictEqual } from 'node:util';
import { models, type ModelName } from '#common/models.ts';
import { isRecord } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import type { DeviceEventName, DeviceEvents } from '../events/event-channels.ts';
import { DelayedFile } from '../store/delayed-file.ts';
import { log } from '../support/log.ts';

/** The device that a request is for. Until it has been loaded, only its id and model are known. */
export type TargetDevice = Pick<DeviceRecord, 'deviceId' | 'productType'> & Partial<DeviceRecord>;

/**
 * How to recognise and stop an activity. That is something that a controller does from one request until another one,
 * such as vibrating.
 */
interface ActivityRules<Request> {
  isStartedBy(request: Request, device: TargetDevice): boolean;
  /** Makes the request that stops the activity from the one that has started it. */
  stopRequestFor(startRequest: Request, device: TargetDevice): Request;
  /** The event that carries the stop request, if that isn't the event of the start request. */
  readonly stopEvent?: DeviceEventName;
  /** Recognises an activity that has ended by itself, or through other requests. */
  isOver?(device: TargetDevice): boolean;
}

const [START_CALIBRATION, LEAVE_CALIBRATION] = [0, 2] as const;
const recordingCodes = ({ productType }: TargetDevice) => models[productType as ModelName]?.recording;

/** The rules by the event whose requests start the activity. */
const activityRules: { readonly [Event in DeviceEventName]?: ActivityRules<DeviceEvents[Event]> } = {
  vibrate: {
    isStartedBy: ({ left, right }) => left + right > 0,
    stopRequestFor: () => ({ left: 0, right: 0, duration: 0 }),
  },
  reqSetMacroRecordStatus: {
    isStartedBy: ({ recordState }, device) => recordState === recordingCodes(device)?.start,
    stopRequestFor: ({ key }, device) => ({ key, recordState: recordingCodes(device)!.leave }),
  },
  reqToCalibrate: {
    isStartedBy: ({ calType }) => calType === START_CALIBRATION,
    stopRequestFor: ({ deviceId }) => ({ deviceId, calType: LEAVE_CALIBRATION }),
  },
  reqSetLightStatus: {
    isStartedBy: ({ isPlaying }) => !isPlaying,
    stopRequestFor: (request) => ({ ...request, isPlaying: true }),
  },
  reqSetNotifyType: {
    isStartedBy: ({ isTestMode }) => !!isTestMode,
    stopRequestFor: () => ({ isTestMode: false }),
  },
  /** The Shift layer is open only while a page maps its keys. */
  reqSwitchProfile: {
    isStartedBy: ({ profileIndex }) => profileIndex === 'Shift',
    stopRequestFor: (request) => request,
    stopEvent: 'reqBackToLastProfile',
    isOver: ({ currentProfileIndex }) => currentProfileIndex !== 'Shift',
  },
};

/** The event that starts the activity which requests of the given event start or stop. */
const startEventOf = (event: DeviceEventName): DeviceEventName | undefined =>
  event in activityRules
    ? event
    : (Object.keys(activityRules) as DeviceEventName[]).find(
        (startEvent) => activityRules[startEvent]!.stopEvent === event,
      );

/** Whether requests of this event can start or stop an activity. */
export const controlsActivity = (event: DeviceEventName): boolean => startEventOf(event) !== undefined;

/** A request to one device, with the event that carries it. */
export interface DeviceRequest {
  event: DeviceEventName;
  request: unknown;
}

/** An activity of a connected controller. `event` has started it, and `request` stops it. */
interface Activity extends DeviceRequest {
  deviceId: string;
  productType: string;
}

/**
 * An activity that was not stopped before its controller disconnected or the program was killed. The controller can
 * come back with another id, so it can be any one of its model.
 */
interface Leftover extends DeviceRequest {
  productType: string;
  /** When the controller disconnected, or when the program started again after it was killed. */
  since: number;
}

/**
 * How long every controller of the model that connects gets the stop request of a leftover, in ms. Controllers ignore
 * the request if they have nothing to stop.
 */
const LEFTOVER_LIFETIME = 7 * 24 * 3_600_000;

let activities: Activity[] = [];
let leftovers: Leftover[] = [];

/** Makes the content of the file. If the program is killed, all current activities are leftovers for the next run. */
const makeFileText = (): string =>
  JSON.stringify([
    ...leftovers,
    ...activities.map(({ productType, event, request }) => ({ productType, event, request })),
  ]);
let file: DelayedFile | undefined;
/** The content of the file once the pending write has ended. */
let fileText = '[]';

function saveChanges(): void {
  const textBefore = fileText;
  fileText = makeFileText();
  if (fileText !== textBefore) file?.request();
}

type NewLeftover = DeviceRequest & { productType: string; since?: number };

/** Replaces an equal leftover. Without `since`, the lifetime begins now. */
function addLeftover({ productType, event, request, since = Date.now() }: NewLeftover): void {
  const added = { productType, event, request, since };
  const others = leftovers.filter((leftover) => !isDeepStrictEqual({ ...leftover, since }, added));
  leftovers = [...others, added];
}

/**
 * Loads the activities that earlier runs of the program could not stop, and saves all later changes. Call once, before
 * any driver is created.
 */
export function persistActivities(path: string): void {
  try {
    fileText = readFileSync(path, 'utf8');
    const saved = [JSON.parse(fileText)].flat().filter(isRecord) as unknown as NewLeftover[];
    for (const leftover of saved) if (Object.hasOwn(activityRules, leftover.event)) addLeftover(leftover);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') log.warn('not known what was left', error);
  }
  file = new DelayedFile(path, makeFileText, (error) => log.error('not kept what is begun', error));
  // Activities of a run that was killed had no `since` in the file. Now they have.
  saveChanges();
}

const activitiesOf = (deviceId: string, event?: DeviceEventName): Activity[] =>
  activities.filter((activity) => activity.deviceId === deviceId && (!event || activity.event === event));

function removeActivities(ended: readonly Activity[]): void {
  activities = activities.filter((activity) => !ended.includes(activity));
  saveChanges();
}

/**
 * Notes the activity that a request starts. For a request that stops one, call the returned function once the
 * controller has accepted it.
 */
export function noteRequest(device: TargetDevice, event: DeviceEventName, request: unknown): () => void {
  const startEvent = startEventOf(event)!;
  const rules = activityRules[startEvent] as ActivityRules<unknown>;
  const { deviceId, productType } = device;
  const activitiesBefore = activitiesOf(deviceId, startEvent);
  const isStart = event === startEvent && rules.isStartedBy(request, device);
  if (!isStart) return () => removeActivities(activitiesBefore);
  activities.push({ deviceId, productType, event, request: rules.stopRequestFor(request, device) });
  removeActivities(activitiesBefore);
  return () => undefined;
}

/** Call when the controller has ended the activity by itself. */
export const noteActivityEnd = (deviceId: string, event: DeviceEventName): void =>
  removeActivities(activitiesOf(deviceId, event));

/** Turns the controller's activities into leftovers. */
export function noteDisconnected(deviceId: string): void {
  const unstopped = activitiesOf(deviceId);
  unstopped.forEach(addLeftover);
  removeActivities(unstopped);
}

/**
 * The requests that stop everything that may still be running on the controller. If it has just connected, these
 * include the leftovers of its model.
 */
export function stopRequestsFor(device: TargetDevice, hasJustConnected = false): DeviceRequest[] {
  leftovers = leftovers.filter(({ since }) => Date.now() - since < LEFTOVER_LIFETIME);
  const leftoversOfModel = leftovers.filter(({ productType }) => productType === device.productType);
  return [...activitiesOf(device.deviceId), ...(hasJustConnected ? leftoversOfModel : [])]
    .filter(({ event }) => !activityRules[event]!.isOver?.(device))
    .map(({ event, request }) => ({ event: activityRules[event]!.stopEvent ?? event, request }));
}
