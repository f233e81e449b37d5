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

/** Whether requests of this event can start or stop an activity. */
export const controlsActivity = (event: DeviceEventName): boolean => event in activityRules;

/** A request to one device, with the event that carries it. */
export interface DeviceRequest {
  event: DeviceEventName;
  request: unknown;
}

/** An activity that may still be running. `event` has started it, and `request` stops it. */
interface Activity extends DeviceRequest {
  /** Undefined if the controller has disconnected: it can come back with another id, and others can get its old one. */
  deviceId?: string;
  productType: string;
}

const activities = new Set<Activity>();
/**
 * Activities of disconnected controllers that a connected one has got a copy of. Only the copy is saved, so that it's
 * gone once the activity has been stopped.
 */
const assigned = new WeakSet<Activity>();

/**
 * Makes the content of the file. If this run of the program can't stop an activity, the next one does. Device ids are
 * left out, as a controller can have another one by then.
 */
const makeFileText = (): string =>
  JSON.stringify(
    [...activities]
      .filter((activity) => !assigned.has(activity))
      .map(({ productType, event, request }) => ({ productType, event, request })),
  );
let file: DelayedFile | undefined;
let fileText = '';

function saveChanges(): void {
  const textBefore = fileText;
  fileText = makeFileText();
  if (fileText !== textBefore) file?.request();
}

/**
 * Loads the activities that the last run of the program could not stop, and saves all later changes. Call once, before
 * any driver is created.
 */
export function persistActivities(path: string): void {
  try {
    const saved = [JSON.parse(readFileSync(path, 'utf8'))].flat().filter(isRecord) as unknown as Activity[];
    for (const activity of saved)
      if (Object.hasOwn(activityRules, activity.event)) addActivity({ ...activity, deviceId: undefined });
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') log.warn('not known what was left', error);
  }
  fileText = makeFileText();
  file = new DelayedFile(path, makeFileText, (error) => log.error('not kept what is begun', error));
}

/** Adds an activity unless an equal one exists. Returns the one that is in the set. */
function addActivity(activity: Activity): Activity {
  const existing = [...activities].find((candidate) => isDeepStrictEqual(candidate, activity)) ?? activity;
  activities.add(existing);
  return existing;
}

const activitiesOf = (deviceId: string, event?: DeviceEventName): Activity[] =>
  [...activities].filter(
    (activity) => activity.deviceId === deviceId && (!event || activity.event === event),
  );

function removeActivities(ended: readonly Activity[]): void {
  for (const activity of ended) activities.delete(activity);
  saveChanges();
}

/**
 * Notes the activity that a request starts. For a request that stops one, call the returned function once the
 * controller has accepted it.
 */
export function noteRequest(device: TargetDevice, event: DeviceEventName, request: unknown): () => void {
  const rules = activityRules[event] as ActivityRules<unknown>;
  const { deviceId, productType } = device;
  const activitiesBefore = activitiesOf(deviceId, event);
  if (!rules.isStartedBy(request, device)) return () => removeActivities(activitiesBefore);
  removeActivities(activitiesBefore);
  addActivity({ deviceId, productType, event, request: rules.stopRequestFor(request, device) });
  saveChanges();
  return () => undefined;
}

/** Call when the controller has ended the activity by itself. */
export const noteActivityEnd = (deviceId: string, event: DeviceEventName): void =>
  removeActivities(activitiesOf(deviceId, event));

/** Keeps the controller's activities until it connects again, perhaps with another id. */
export function noteDisconnected(deviceId: string): void {
  for (const activity of activitiesOf(deviceId)) {
    activities.delete(activity);
    assigned.delete(addActivity({ ...activity, deviceId: undefined }));
  }
  saveChanges();
}

/**
 * Gives a connected controller the activities of all disconnected ones of its model. It can be any of these, so every
 * controller that connects gets all activities.
 */
export function noteConnected({ deviceId, productType }: TargetDevice): void {
  for (const activity of [...activities]) {
    if (activity.deviceId || activity.productType !== productType) continue;
    assigned.add(activity);
    addActivity({ ...activity, deviceId });
  }
  saveChanges();
}

/** The requests that stop everything that may still be running on the controller. */
export const stopRequestsFor = (device: TargetDevice): DeviceRequest[] =>
  activitiesOf(device.deviceId)
    .filter(({ event }) => !activityRules[event]!.isOver?.(device))
    .map(({ event, request }) => ({ event: activityRules[event]!.stopEvent ?? event, request }));
