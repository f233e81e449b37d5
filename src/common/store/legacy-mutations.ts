import { deepAssign, isRecord, type PlainRecord } from '../plain-data.ts';
import type { DeviceRecord, FirmwarePackage } from '../records/device.ts';
import type { ProfileSlot } from '../records/profile.ts';
import type { Rgb } from '../records/reports.ts';
import { defineMutation } from './define-mutation.ts';
import { currentDevice, findDevice, profileOf, putDevice } from './devices.ts';
import type { AppState } from './state.ts';

/**
 * Mutations that nothing requests any more. Most of them are for an older profile format, and leave a profile unchanged
 * if it lacks the section that they are about.
 */

function currentProfile(state: AppState): PlainRecord | undefined {
  const device = currentDevice(state);
  return device && profileOf(device, device.currentProfileIndex);
}

/** A member that is a record itself. Undefined if it is missing or something else. */
const innerRecord = (record: PlainRecord | undefined, name: string): PlainRecord | undefined => {
  const member = record?.[name];
  return isRecord(member) ? member : undefined;
};

const assignIfPresent = (target: PlainRecord | undefined, values: PlainRecord): void =>
  void (target && Object.assign(target, values));

/** A record of the named fields. The names are separated by spaces. */
const pick = (source: PlainRecord, fieldNames: string): PlainRecord =>
  Object.fromEntries(fieldNames.split(' ').map((name) => [name, source[name]]));

/** Defines a mutation that sets the named fields of one section. */
const defineSectionMutation = <const Action extends string>(
  action: Action,
  section: string,
  fieldNames: string,
) =>
  defineMutation(action, (state, values: PlainRecord) =>
    assignIfPresent(innerRecord(currentProfile(state), section), pick(values, fieldNames)),
  );

// lights

interface AnimationInfo {
  AnimationIndex: number;
  Brightness: number;
  KeyFrameCount: number;
  Speed: number;
}

/** The lights of an animation frame. */
const FRAME_LIGHTS = ['RGB0', 'RGB1', 'RGB2', 'RGB3', 'RGB4'];

const lightSection = (state: AppState): PlainRecord | undefined =>
  innerRecord(currentProfile(state), 'Light');
const animationOf = (state: AppState, index: number): PlainRecord | undefined =>
  innerRecord(lightSection(state), `Animation${index}`);

const copyColour = (target: PlainRecord | undefined, colour: object | undefined): void =>
  assignIfPresent(target, colour ? pick(colour as PlainRecord, 'R G B') : {});

const copyColours = (target: PlainRecord | undefined, source: PlainRecord | undefined): void =>
  FRAME_LIGHTS.forEach((name) => copyColour(innerRecord(target, name), innerRecord(source, name)));

function setAnimation(state: AppState, info: AnimationInfo): PlainRecord | undefined {
  const { AnimationIndex, Brightness, KeyFrameCount, Speed } = info;
  const animation = animationOf(state, AnimationIndex);
  assignIfPresent(animation, { EffectCount: 5, Brightness, KeyFrameCount, Speed });
  return animation;
}

/** Moves the colours of a frame to another index. */
function reorderFrame(animation: PlainRecord | undefined, oldIndex: number, newIndex: number): void {
  const frame = (index: number): PlainRecord | undefined => innerRecord(animation, `Frame${index}`);
  const movedColours = Object.fromEntries(
    FRAME_LIGHTS.map((name) => [name, { ...innerRecord(frame(oldIndex), name) }]),
  );
  // Each frame between the two indexes takes the place of its neighbour.
  const step = Math.sign(newIndex - oldIndex);
  for (let index = oldIndex; index * step < newIndex * step; index += step)
    copyColours(frame(index), frame(index + step));
  copyColours(frame(newIndex), movedColours);
}

// keys

interface KeyAssignment {
  originalKey: string;
  targetKey: string;
}

const DIRECTIONS = ['Up', 'Under', 'Left', 'Right'];
/** Sticks and D-pad have a key for each direction. These prefixes come before the direction in the keys' names. */
const directionPrefixes: Readonly<Record<string, string>> = { DPad: '', LS: 'LS', RS: 'RS' };

/** Maps a key. If the D-pad is mapped to a stick or to itself, so are its four directions. */
function mapKey(state: AppState, { originalKey, targetKey }: KeyAssignment): void {
  const profile = currentProfile(state);
  const keys = innerRecord(profile, 'KeyMappings');
  if (!keys) return;
  keys[originalKey] = targetKey;
  const prefix = directionPrefixes[targetKey];
  const isSingleKey = prefix === undefined;
  if (isSingleKey) return;
  if (originalKey === 'DPad') for (const direction of DIRECTIONS) keys[direction] = prefix + direction;
  if (originalKey === 'LS' && prefix) {
    const isReversed = targetKey === 'RS';
    keys.FL1 = isReversed ? 'R3' : 'FL1';
    assignIfPresent(innerRecord(profile, 'LeftStick'), { StickReverse: isReversed });
  }
}

const COPIED_SECTIONS = [
  'LeftStick',
  'RightStick',
  'DPadConfig',
  'AudioConfig',
  'WheelConfig',
  'PedalsConfig',
];

/** Maps all keys to themselves, copies some sections from the defaults, and sets all fields of others to null. */
function clearProfile(profile: PlainRecord | undefined, defaults: PlainRecord): void {
  const keys = innerRecord(profile, 'KeyMappings') ?? {};
  for (const key of Object.keys(keys)) keys[key] = key;
  for (const name of COPIED_SECTIONS) {
    const target = innerRecord(profile, name);
    if (target) deepAssign(target, innerRecord(defaults, name));
  }
  for (const name of ['Sensor', 'TriggerConfig']) {
    const target = innerRecord(profile, name) ?? {};
    for (const field of Object.keys(target)) target[field] = null;
  }
}

const DEFAULT_SENSOR = {
  Sensor_switch: 0,
  Sensitivity: 2,
  Original_data1: 1,
  Target_data1: 1,
  Original_data2: 1,
  Target_data2: 1,
  SensorAsLs: false,
  HorReverse: false,
  VerReverse: false,
  QuickKeyEnabled: false,
  QuickAxisType: 0,
  QuickKey: 'NC',
};

const EXTEND_FIELDS = 'StandbyTime RaiseWakeUp AudioReactiveMode ABXY_Switch_Enalbe ReportRate';

// firmware

/** What an online catalogue says about a model. */
interface RemoteCatalogueRow {
  Model: string;
  PackedFirmware?: FirmwarePackage | null;
}

/** Compares versions such as 1.10.0. False if they have different numbers of parts, or parts that aren't numbers. */
function isOlder(version: string | undefined, otherVersion: string | undefined): boolean {
  const partsOf = (text: string | undefined): number[] => (text ? text.split('.').map(Number) : []);
  const [parts, otherParts] = [partsOf(version), partsOf(otherVersion)];
  if (parts.length !== otherParts.length || ![...parts, ...otherParts].every(Number.isInteger)) return false;
  const firstDifference = parts.findIndex((part, index) => part !== otherParts[index]);
  return firstDifference >= 0 && parts[firstDifference]! < otherParts[firstDifference]!;
}

/** Notes both packages on the device, and chooses the remote one if it is newer than the local one. */
function offerRemotePackage(
  device: DeviceRecord,
  { PackedFirmware: remotePackage }: RemoteCatalogueRow,
): void {
  const packageInfo = device.dfuPackageInfo;
  if (!packageInfo || !remotePackage || packageInfo.RemoteVersion) return;
  const { Version: LocalVersion, Path: LocalPath } = packageInfo;
  const { Version: RemoteVersion, Path: RemotePath } = remotePackage;
  Object.assign(packageInfo, { RemoteVersion, RemotePath, LocalVersion, LocalPath });
  if (isOlder(LocalVersion, RemoteVersion))
    Object.assign(packageInfo, { Version: RemoteVersion, Path: RemotePath });
  packageInfo.hasUpdate = isOlder(device.fwVersion, packageInfo.Version);
}

export const legacyMutations = {
  SET_ANIMATIONS: defineMutation(undefined, (state, { Light }: { Light: PlainRecord }) => {
    const section = lightSection(state);
    if (section) deepAssign(section, Light);
  }),
  SET_ANIMATION_INFO: defineMutation(
    'setAnimationInfo',
    (state, info: AnimationInfo & { Frames: PlainRecord[] }) => {
      const animation = setAnimation(state, info);
      info.Frames.forEach((frame, index) => copyColours(innerRecord(animation, `Frame${index}`), frame));
    },
  ),
  SET_BASICLIGHT: defineMutation(
    'setBasicLight',
    (state, info: AnimationInfo) => void setAnimation(state, info),
  ),
  SET_FRAMEINFO: defineMutation(
    'setFrameInfo',
    (state, change: { animationIndex: number; frameIndex: number; rgbIndex: number; rgb: Rgb }) => {
      const frame = innerRecord(animationOf(state, change.animationIndex), `Frame${change.frameIndex}`);
      copyColour(innerRecord(frame, `RGB${change.rgbIndex}`), change.rgb);
    },
  ),
  REORDER_FRAME: defineMutation(
    'reorderFrame',
    (state, move: { animationIndex: number; oldIndex: number; newIndex: number }) =>
      reorderFrame(animationOf(state, move.animationIndex), move.oldIndex, move.newIndex),
  ),
  SET_ANIMATION_INDEX: defineMutation(
    'setAnimationIndex',
    (state, { animationIndex }: { animationIndex: number }) =>
      assignIfPresent(lightSection(state), { ConfigIndex: animationIndex }),
  ),

  UPDATE_DEVICELIST_APPMODEL: defineMutation('setDeviceList', (state, devices: DeviceRecord[]) =>
    devices.forEach((device) => putDevice(state, device)),
  ),
  SET_MAPPING: defineMutation(
    'clearDeviceMapping',
    (state, { config }: { config: Record<string, string> }) => {
      const keys = innerRecord(currentProfile(state), 'KeyMappings');
      if (keys) deepAssign(keys, config);
    },
  ),
  CLEAR_DEVICEID_PROFILE_APPMODEL: defineMutation(
    'clearDeviceProfile',
    (
      state,
      {
        deviceId,
        profileIndex,
        profile,
      }: { deviceId: string; profileIndex: ProfileSlot; profile: PlainRecord },
    ) => clearProfile(profileOf(findDevice(state, deviceId), profileIndex), profile),
  ),
  MAPPING_KEY_APPMODE: defineMutation('mappingKey', mapKey),
  MAPPING_KEY_LIST_APPMODE: defineMutation('mappingKeyList', (state, assignments: KeyAssignment[]) =>
    assignments.forEach((assignment) => mapKey(state, assignment)),
  ),
  PROFILE_RENAME_APPMODE: defineMutation(
    'profileRename',
    (state, { profileIndex, profileName }: { profileIndex: ProfileSlot; profileName: string }) => {
      const device = currentDevice(state);
      const { profileNames = [] } = (device ?? {}) as { profileNames?: PlainRecord[] };
      const entry = profileNames.find((name) => name.profileIndex === profileIndex);
      if (entry) entry.profileName = profileName;
      if (device?.currentProfileIndex === profileIndex)
        assignIfPresent(currentProfile(state), { ProfileName: profileName });
    },
  ),

  SET_SENSOR: defineMutation('setSensor', (state, sensor: Partial<typeof DEFAULT_SENSOR>) => {
    const profile = currentProfile(state);
    if (profile) profile.Sensor = deepAssign({ ...DEFAULT_SENSOR }, sensor);
  }),
  SET_TRIGGER: defineSectionMutation(
    'setTrigger',
    'TriggerConfig',
    'LeftTriggerCenterDeadzone LeftTriggerEdgeDeadzone RightTriggerCenterDeadzone RightTriggerEdgeDeadzone ' +
      'EnableQuickTrigger_Left EnableQuickTrigger_Right',
  ),
  SET_STICK: defineSectionMutation(
    'setStick',
    'StickConfig',
    'LeftStickCenterDeadzone LeftStickEdgeDeadzone LeftStickEnableRawDeadzon RightStickCenterDeadzone ' +
      'RightStickEdgeDeadzone RightStickEnableRawDeadzon SwapDPadAndLeftStick DPadDiagonalLock',
  ),
  SET_MOTION: defineSectionMutation(
    'setMotion',
    'MotionConfig',
    'ResponseLevel AntiDeadzone OriginalData1 TargetData1 OriginalData2 TargetData2 MapSelection ' +
      'ActivateButton ActivateBehavior ActiveAxis MotionAxis ReversHorizontal ReversVertical',
  ),
  SET_MOTORS: defineSectionMutation('setMotors', 'MotorConfig', 'LeftVibration RightVibration'),
  SET_AUDIO: defineSectionMutation('setAudio', 'AudioConfig', 'Volume Mute Mixe MicMute MicSensitivity'),
  SET_DPAD: defineSectionMutation('setDPad', 'DPadConfig', 'T TR R RB B BL L LT BalancedInput'),
  SET_EXTENDDATA: defineMutation('setExtendData', (state, values: PlainRecord) => {
    const fields = Object.entries(pick(values, EXTEND_FIELDS));
    const givenFields = fields.filter(([, value]) => value !== undefined && value !== null);
    assignIfPresent(currentProfile(state), Object.fromEntries(givenFields));
  }),

  UPDATE_FIRMWARE_PACKAGE: defineMutation(
    'updateFirmwarePackage',
    (state, catalogue: RemoteCatalogueRow[]) => {
      for (const device of state.Devices) {
        const match = catalogue.find(({ Model }) => Model === device.model);
        if (match) offerRemotePackage(device, match);
      }
    },
  ),
  SET_SHOWQUICKACTION: defineMutation('setShowQuickAction', (state, flag: boolean) => {
    state.showQuickAction = flag;
  }),
  SET_ISUPDATING: defineMutation('setIsUpdating', (state, flag: boolean) => void (state.isUpdating = flag)),
} as const;
