import { deepAssign, isPlainObject, type PlainObject } from '../plain-data.ts';
import type { DeviceRecord, FirmwarePackage } from '../records/device.ts';
import type { ProfileSlot } from '../records/profile.ts';
import type { Rgb } from '../records/reports.ts';
import { defineMutation } from './define-mutation.ts';
import { currentDevice, findDevice, profileInSlot, addOrReplaceDevice } from './devices.ts';
import type { AppState } from './state.ts';

// No part of the program requests these mutations any more. Most of them change sections of an older profile format. If
// a profile lacks such a section, they do nothing.

function currentProfile(state: AppState): PlainObject | undefined {
  const device = currentDevice(state);
  return device && profileInSlot(device, device.currentProfileIndex);
}

const objectMember = (outer: PlainObject | undefined, name: string): PlainObject | undefined => {
  const member = outer?.[name];
  return isPlainObject(member) ? member : undefined;
};

function assignIfTargetExists(target: PlainObject | undefined, values: PlainObject): void {
  if (target) Object.assign(target, values);
}

/** Copies some members, whose names are separated by spaces, into a new object. */
const pick = (source: PlainObject, memberNames: string): PlainObject =>
  Object.fromEntries(memberNames.split(' ').map((name) => [name, source[name]]));

/** Defines a mutation that sets some members of a section in the current profile. */
const defineSectionMutation = <const Action extends string>(
  action: Action,
  section: string,
  memberNames: string,
) =>
  defineMutation(action, (state, values: PlainObject) =>
    assignIfTargetExists(objectMember(currentProfile(state), section), pick(values, memberNames)),
  );

// The lights of an older profile have several animations. These consist of frames, and each frame has five colours.

interface AnimationInfo {
  AnimationIndex: number;
  Brightness: number;
  KeyFrameCount: number;
  Speed: number;
}

const FRAME_COLOURS = ['RGB0', 'RGB1', 'RGB2', 'RGB3', 'RGB4'];

const lightSection = (state: AppState): PlainObject | undefined =>
  objectMember(currentProfile(state), 'Light');
const animationAt = (state: AppState, index: number): PlainObject | undefined =>
  objectMember(lightSection(state), `Animation${index}`);

function overwriteColour(target: PlainObject | undefined, colour: Rgb | PlainObject | undefined): void {
  if (!colour) return;
  const { R, G, B } = colour;
  assignIfTargetExists(target, { R, G, B });
}

/** Copies the colours of one frame to another. Colours that either frame lacks stay as they are. */
function overwriteFrame(target: PlainObject | undefined, source: PlainObject | undefined): void {
  for (const name of FRAME_COLOURS) overwriteColour(objectMember(target, name), objectMember(source, name));
}

/** Changes the settings of an animation, and returns the animation. */
function setAnimation(state: AppState, info: AnimationInfo): PlainObject | undefined {
  const { AnimationIndex, Brightness, KeyFrameCount, Speed } = info;
  const animation = animationAt(state, AnimationIndex);
  assignIfTargetExists(animation, { EffectCount: 5, Brightness, KeyFrameCount, Speed });
  return animation;
}

/** Moves a frame's colours to another position. The frames in between each move by one position, to close the gap. */
function reorderFrame(animation: PlainObject | undefined, oldIndex: number, newIndex: number): void {
  const frameAt = (index: number): PlainObject | undefined => objectMember(animation, `Frame${index}`);
  // The loop overwrites the moved frame, so its colours are copied before.
  const movedFrame = Object.fromEntries(
    FRAME_COLOURS.map((name) => [name, { ...objectMember(frameAt(oldIndex), name) }]),
  );
  const direction = Math.sign(newIndex - oldIndex);
  const distance = Math.abs(newIndex - oldIndex);
  for (let step = 0; step < distance; step++) {
    const gapIndex = oldIndex + step * direction;
    overwriteFrame(frameAt(gapIndex), frameAt(gapIndex + direction));
  }
  overwriteFrame(frameAt(newIndex), movedFrame);
}

interface KeyAssignment {
  originalKey: string;
  targetKey: string;
}

/** The directions of the D-pad. The directions of the sticks have a prefix, such as `LSUp` for the left stick. */
const DIRECTIONS = ['Up', 'Under', 'Left', 'Right'];

const isStick = (key: string): boolean => key === 'LS' || key === 'RS';

/** Maps the D-pad's directions like the D-pad itself: if that becomes the left stick, `Up` becomes `LSUp`. */
function mapDirections(keys: PlainObject, dPadTarget: string): void {
  const isUnmapped = dPadTarget === 'DPad';
  // No other key has directions.
  if (!isUnmapped && !isStick(dPadTarget)) return;
  const prefix = isUnmapped ? '' : dPadTarget;
  for (const direction of DIRECTIONS) keys[direction] = prefix + direction;
}

/** Maps a key of the current profile. Some keys follow it: the D-pad's directions, and FL1 for the left stick. */
function mapKey(state: AppState, { originalKey, targetKey }: KeyAssignment): void {
  const profile = currentProfile(state);
  const keys = objectMember(profile, 'KeyMappings');
  if (!keys) return;
  keys[originalKey] = targetKey;
  if (originalKey === 'DPad') mapDirections(keys, targetKey);
  if (originalKey === 'LS' && isStick(targetKey)) {
    const actsAsRightStick = targetKey === 'RS';
    // While the left stick acts as the right one, the back button FL1 is the right stick's click.
    keys.FL1 = actsAsRightStick ? 'R3' : 'FL1';
    assignIfTargetExists(objectMember(profile, 'LeftStick'), { StickReverse: actsAsRightStick });
  }
}

const SECTIONS_WITH_DEFAULTS = [
  'LeftStick',
  'RightStick',
  'DPadConfig',
  'AudioConfig',
  'WheelConfig',
  'PedalsConfig',
];
const SECTIONS_WITHOUT_DEFAULTS = ['Sensor', 'TriggerConfig'];

/** Resets a profile. Settings without a default become null, which means that their value is unknown. */
function clearProfile(profile: PlainObject | undefined, defaults: PlainObject): void {
  const mappings = objectMember(profile, 'KeyMappings') ?? {};
  for (const keyName of Object.keys(mappings)) mappings[keyName] = keyName;
  for (const name of SECTIONS_WITH_DEFAULTS) {
    const section = objectMember(profile, name);
    if (section) deepAssign(section, objectMember(defaults, name));
  }
  for (const name of SECTIONS_WITHOUT_DEFAULTS) {
    const section = objectMember(profile, name) ?? {};
    for (const member of Object.keys(section)) section[member] = null;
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

const EXTEND_MEMBERS = 'StandbyTime RaiseWakeUp AudioReactiveMode ABXY_Switch_Enalbe ReportRate';

interface RemoteCatalogueRow {
  Model: string;
  PackedFirmware?: FirmwarePackage | null;
}

/** True if the first version is lower. False if the numbers of parts differ, or if not all parts are whole numbers. */
function isOlder(version: string | undefined, otherVersion: string | undefined): boolean {
  const partsOf = (text: string | undefined): number[] => (text ? text.split('.').map(Number) : []);
  const parts = partsOf(version);
  const otherParts = partsOf(otherVersion);
  const areComparable =
    parts.length === otherParts.length && [...parts, ...otherParts].every(Number.isInteger);
  if (!areComparable) return false;
  const firstDifference = parts.findIndex((part, index) => part !== otherParts[index]);
  return firstDifference >= 0 && parts[firstDifference]! < otherParts[firstDifference]!;
}

/** Adds an online catalogue's package to a device's record. The newer package's version becomes `Version`. */
function addRemotePackage(device: DeviceRecord, { PackedFirmware: remotePackage }: RemoteCatalogueRow): void {
  const packageInfo = device.dfuPackageInfo;
  const isAlreadyAdded = Boolean(packageInfo?.RemoteVersion);
  if (!packageInfo || !remotePackage || isAlreadyAdded) return;
  packageInfo.RemoteVersion = remotePackage.Version;
  packageInfo.RemotePath = remotePackage.Path;
  packageInfo.LocalVersion = packageInfo.Version;
  packageInfo.LocalPath = packageInfo.Path;
  if (isOlder(packageInfo.LocalVersion, packageInfo.RemoteVersion)) {
    packageInfo.Version = packageInfo.RemoteVersion;
    packageInfo.Path = packageInfo.RemotePath;
  }
  packageInfo.hasUpdate = isOlder(device.fwVersion, packageInfo.Version);
}

export const legacyMutations = {
  SET_ANIMATIONS: defineMutation(undefined, (state, { Light }: { Light: PlainObject }) => {
    const section = lightSection(state);
    if (section) deepAssign(section, Light);
  }),
  SET_ANIMATION_INFO: defineMutation(
    'setAnimationInfo',
    (state, info: AnimationInfo & { Frames: PlainObject[] }) => {
      const animation = setAnimation(state, info);
      info.Frames.forEach((frame, index) => overwriteFrame(objectMember(animation, `Frame${index}`), frame));
    },
  ),
  SET_BASICLIGHT: defineMutation(
    'setBasicLight',
    (state, info: AnimationInfo) => void setAnimation(state, info),
  ),
  SET_FRAMEINFO: defineMutation(
    'setFrameInfo',
    (state, change: { animationIndex: number; frameIndex: number; rgbIndex: number; rgb: Rgb }) => {
      const frame = objectMember(animationAt(state, change.animationIndex), `Frame${change.frameIndex}`);
      overwriteColour(objectMember(frame, `RGB${change.rgbIndex}`), change.rgb);
    },
  ),
  REORDER_FRAME: defineMutation(
    'reorderFrame',
    (state, move: { animationIndex: number; oldIndex: number; newIndex: number }) =>
      reorderFrame(animationAt(state, move.animationIndex), move.oldIndex, move.newIndex),
  ),
  SET_ANIMATION_INDEX: defineMutation(
    'setAnimationIndex',
    (state, { animationIndex }: { animationIndex: number }) =>
      assignIfTargetExists(lightSection(state), { ConfigIndex: animationIndex }),
  ),

  UPDATE_DEVICELIST_APPMODEL: defineMutation('setDeviceList', (state, devices: DeviceRecord[]) =>
    devices.forEach((device) => addOrReplaceDevice(state, device)),
  ),
  SET_MAPPING: defineMutation(
    'clearDeviceMapping',
    (state, { config }: { config: Record<string, string> }) => {
      const keys = objectMember(currentProfile(state), 'KeyMappings');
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
      }: { deviceId: string; profileIndex: ProfileSlot; profile: PlainObject },
    ) => clearProfile(profileInSlot(findDevice(state, deviceId), profileIndex), profile),
  ),
  MAPPING_KEY_APPMODE: defineMutation('mappingKey', mapKey),
  MAPPING_KEY_LIST_APPMODE: defineMutation('mappingKeyList', (state, assignments: KeyAssignment[]) =>
    assignments.forEach((assignment) => mapKey(state, assignment)),
  ),
  PROFILE_RENAME_APPMODE: defineMutation(
    'profileRename',
    (state, { profileIndex, profileName }: { profileIndex: ProfileSlot; profileName: string }) => {
      const device = currentDevice(state);
      const { profileNames = [] } = (device ?? {}) as { profileNames?: PlainObject[] };
      const entry = profileNames.find((name) => name.profileIndex === profileIndex);
      if (entry) entry.profileName = profileName;
      if (device?.currentProfileIndex === profileIndex)
        assignIfTargetExists(currentProfile(state), { ProfileName: profileName });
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
  SET_EXTENDDATA: defineMutation('setExtendData', (state, values: PlainObject) => {
    const members = Object.entries(pick(values, EXTEND_MEMBERS));
    const givenMembers = members.filter(([, value]) => value !== undefined && value !== null);
    assignIfTargetExists(currentProfile(state), Object.fromEntries(givenMembers));
  }),

  UPDATE_FIRMWARE_PACKAGE: defineMutation(
    'updateFirmwarePackage',
    (state, catalogue: RemoteCatalogueRow[]) => {
      for (const device of state.Devices) {
        const match = catalogue.find(({ Model }) => Model === device.model);
        if (match) addRemotePackage(device, match);
      }
    },
  ),
  SET_SHOWQUICKACTION: defineMutation('setShowQuickAction', (state, flag: boolean) => {
    state.showQuickAction = flag;
  }),
  SET_ISUPDATING: defineMutation('setIsUpdating', (state, flag: boolean) => void (state.isUpdating = flag)),
} as const;
