import { readFileSync } from 'node:fs';
import { isDeepStrictEqual } from 'node:util';
import { modelFacts, type ModelName } from '#common/models.ts';
import { isPlainObject } from '#common/plain-data.ts';
import type { DeviceRecord } from '#common/records/device.ts';
import type { DeviceEventName, DeviceEvents } from '../events/event-channels.ts';
import { DelayedFile } from '../store/delayed-file.ts';
import { log } from '../support/log.ts';

/** The device to which a request goes. Until it has been loaded, only its id and model are known. */
export type TargetDevice = Pick<DeviceRecord, 'deviceId' | 'productType'> & Partial<DeviceRecord>;

/** How to recognise the requests that start an activity, such as vibration, and how to stop it. */
interface ActivityRules<Request> {
  /** True if the request starts the activity. All other requests of the same event stop the activity. */
  isStartedBy(request: Request, device: TargetDevice): boolean;
  stopRequestFor(startRequest: Request, device: TargetDevice): Request;
  /** The event of the request that stops the activity, if it isn't the event that starts it. */
  readonly stopEvent?: DeviceEventName;
  /** True if the activity has ended by itself, or through other requests. */
  isOver?(device: TargetDevice): boolean;
}

const [START_CALIBRATION, CANCEL_CALIBRATION] = [0, 2] as const;
const recordingCodes = ({ productType }: TargetDevice) =>
  modelFacts[productType as ModelName]?.recordingCodes;

/** The rules for each activity, by the event whose requests start it. */
const activityRules: { readonly [Event in DeviceEventName]?: ActivityRules<DeviceEvents[Event]> } = {
  vibrate: {
    isStartedBy: ({ left, right }) => left + right > 0,
    stopRequestFor: () => ({ left: 0, right: 0, duration: 0 }),
  },
  reqSetMacroRecordStatus: {
    isStartedBy: ({ recordState }, device) => recordState === recordingCodes(device)?.start,
    stopRequestFor: ({ key }, device) => ({ key, recordState: recordingCodes(device)!.cancel }),
  },
  reqToCalibrate: {
    isStartedBy: ({ calType }) => calType === START_CALIBRATION,
    stopRequestFor: ({ deviceId }) => ({ deviceId, calType: CANCEL_CALIBRATION }),
  },
  /** The controller's lights show a single frame of their animation, which a page has chosen. */
  reqSetLightStatus: {
    isStartedBy: ({ isPlaying }) => !isPlaying,
    stopRequestFor: (request) => ({ ...request, isPlaying: true }),
  },
  /** Test mode: the controller reports what the player really presses, without the player's mappings. */
  reqSetNotifyType: {
    isStartedBy: ({ isTestMode }) => !!isTestMode,
    stopRequestFor: () => ({ isTestMode: false }),
  },
  /** The controller uses its Shift layer while a page maps the keys of this layer. */
  reqSwitchProfile: {
    isStartedBy: ({ profileIndex }) => profileIndex === 'Shift',
    stopRequestFor: (request) => request,
    stopEvent: 'reqBackToLastProfile',
    isOver: ({ currentProfileIndex }) => currentProfileIndex !== 'Shift',
  },
};

/** Returns the event that starts the activity which `event` controls. Undefined if `event` controls none. */
function startEventOf(event: DeviceEventName): DeviceEventName | undefined {
  if (event in activityRules) return event;
  const startEvents = Object.keys(activityRules) as DeviceEventName[];
  return startEvents.find((startEvent) => activityRules[startEvent]!.stopEvent === event);
}

export const controlsActivity = (event: DeviceEventName): boolean => startEventOf(event) !== undefined;

export interface DeviceRequest {
  event: DeviceEventName;
  request: unknown;
}

interface Activity {
  productType: string;
  /** The event of the request that has started the activity. */
  startEvent: DeviceEventName;
  stopRequest: unknown;
}

interface RunningActivity extends Activity {
  deviceId: string;
}

/** An activity that wasn't stopped. Only the model is known, as the controller can come back with another id. */
interface Leftover extends Activity {
  /** When the controller disconnected, or when the program started again after it was killed. */
  since: number;
}

/** A leftover as the file has it. `since` is missing if the activity was still running. */
type SavedLeftover = DeviceRequest & { productType: string; since?: number };

/**
 * A week, in milliseconds. Until then, every controller of the model gets the request that stops the activity. A
 * controller on which nothing is running ignores the request.
 */
const LEFTOVER_LIFETIME = 7 * 24 * 3_600_000;

let runningActivities: RunningActivity[] = [];
let leftovers: Leftover[] = [];

let leftoversFile: DelayedFile | undefined;
/** The content that the file has once the pending write has ended. */
let savedText = '[]';

/** Returns the text for the leftovers' file. It includes running activities, in case the program is killed. */
function makeFileText(): string {
  const activities: (Activity & { since?: number })[] = [...leftovers, ...runningActivities];
  const savedLeftovers = activities.map(({ productType, startEvent, stopRequest, since }): SavedLeftover => ({
    productType,
    event: startEvent,
    request: stopRequest,
    since,
  }));
  return JSON.stringify(savedLeftovers);
}

function saveChanges(): void {
  const newText = makeFileText();
  if (newText === savedText) return;
  savedText = newText;
  leftoversFile?.requestWrite();
}

/** Adds a leftover, in place of an older one of the same activity. */
function addLeftover({ productType, startEvent, stopRequest }: Activity, since = Date.now()): void {
  const added = { productType, startEvent, stopRequest, since };
  const isSameActivity = (leftover: Leftover): boolean => isDeepStrictEqual({ ...leftover, since }, added);
  leftovers = [...leftovers.filter((leftover) => !isSameActivity(leftover)), added];
}

function loadLeftovers(path: string): void {
  try {
    savedText = readFileSync(path, 'utf8');
    const content: unknown = JSON.parse(savedText);
    // The file can be damaged or from another version of the program, so it may hold anything.
    const entries = Array.isArray(content) ? content.filter(isPlainObject) : [];
    for (const { productType, event, request, since } of entries as unknown as SavedLeftover[]) {
      const isKnownActivity = Object.hasOwn(activityRules, event);
      if (isKnownActivity) addLeftover({ productType, startEvent: event, stopRequest: request }, since);
    }
  } catch (error) {
    const isFileMissing = (error as NodeJS.ErrnoException).code === 'ENOENT';
    if (!isFileMissing) log.warn('leftovers not loaded', error);
  }
}

/** Loads the leftovers of earlier runs, and saves all changes from now on. Call before creating any driver. */
export function persistActivities(path: string): void {
  loadLeftovers(path);
  leftoversFile = new DelayedFile(path, makeFileText, (error) => log.error('activities not saved', error));
  // Activities that were running when the program was killed get their `since` only now, so the file is out of date.
  saveChanges();
}

/** Returns the running activities of a device. With `startEvent`, only the activities that this event has started. */
const activitiesOf = (deviceId: string, startEvent?: DeviceEventName): RunningActivity[] =>
  runningActivities.filter(
    (activity) => activity.deviceId === deviceId && (!startEvent || activity.startEvent === startEvent),
  );

function removeActivities(ended: readonly RunningActivity[]): void {
  runningActivities = runningActivities.filter((activity) => !ended.includes(activity));
}

/**
 * Notes a request to start or stop an activity. Call the returned function once the controller has accepted the
 * request: only then does a stopped activity end. A started one counts as running at once, as the controller may obey
 * before it replies.
 */
export function noteRequest(device: TargetDevice, event: DeviceEventName, request: unknown): () => void {
  const startEvent = startEventOf(event)!;
  const rules = activityRules[startEvent] as ActivityRules<unknown>;
  const { deviceId, productType } = device;
  const runningBefore = activitiesOf(deviceId, startEvent);
  // A request with the start event can also stop the activity, such as a vibration without strength.
  const isStart = event === startEvent && rules.isStartedBy(request, device);
  if (!isStart)
    return () => {
      removeActivities(runningBefore);
      saveChanges();
    };
  const stopRequest = rules.stopRequestFor(request, device);
  // Only one activity of a kind can run, so the new one replaces an older one.
  removeActivities(runningBefore);
  runningActivities.push({ deviceId, productType, startEvent, stopRequest });
  saveChanges();
  return () => undefined;
}

/** Call when an activity has ended without a request. */
export function noteActivityEnd(deviceId: string, startEvent: DeviceEventName): void {
  removeActivities(activitiesOf(deviceId, startEvent));
  saveChanges();
}

/** Call when a controller has disconnected. Its activities become leftovers, to be stopped when it reconnects. */
export function noteDisconnected(deviceId: string): void {
  const unstopped = activitiesOf(deviceId);
  for (const activity of unstopped) addLeftover(activity);
  removeActivities(unstopped);
  saveChanges();
}

/** Forgets all leftovers that are too old, and returns those of this model. */
function leftoversOf(model: string): Leftover[] {
  leftovers = leftovers.filter(({ since }) => Date.now() - since < LEFTOVER_LIFETIME);
  return leftovers.filter(({ productType }) => productType === model);
}

/**
 * Returns the requests that stop what the controller is doing. Include the leftovers when it has just connected. They
 * are those of its whole model, as the controller may have had another id before.
 */
export function stopRequestsFor(device: TargetDevice, { includesLeftovers = false } = {}): DeviceRequest[] {
  const possibleLeftovers = includesLeftovers ? leftoversOf(device.productType) : [];
  const activities: Activity[] = [...activitiesOf(device.deviceId), ...possibleLeftovers];
  return activities.flatMap(({ startEvent, stopRequest }) => {
    const { isOver, stopEvent = startEvent } = activityRules[startEvent]!;
    return isOver?.(device) ? [] : [{ event: stopEvent, request: stopRequest }];
  });
}
