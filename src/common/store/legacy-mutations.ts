import { deepAssign, isRecord, type PlainRecord } from '../plain-data.ts';
import type { DeviceRecord, FirmwarePackage } from '../records/device.ts';
import type { ProfileSlot } from '../records/profile.ts';
import type { Rgb } from '../records/reports.ts';
import { currentDevice, findDevice, profileOf, putDevice } from './devices.ts';
import { row } from './mutation-row.ts';
import type { AppState } from './state.ts';

/**
 * Changes of the older profile form, which nothing asks for any more. A profile without the section
 * that a change is about stays as it is.
 */

function currentProfile(state: AppState): PlainRecord | undefined {
  const device = currentDevice(state);
  return device && profileOf(device, device.currentProfileIndex);
}

const part = (record: PlainRecord | undefined, name: string): PlainRecord | undefined => {
  const held = record?.[name];
  return isRecord(held) ? held : undefined;
};

const write = (target: PlainRecord | undefined, values: PlainRecord): void =>
  void (target && Object.assign(target, values));

const pick = (source: PlainRecord, fields: string): PlainRecord =>
  Object.fromEntries(fields.split(' ').map((field) => [field, source[field]]));

/** Sets the named fields of one section. */
const section = <const Action extends string>(action: Action, name: string, fields: string) =>
  row(action, (state, values: PlainRecord) => write(part(currentProfile(state), name), pick(values, fields)));

// lights

interface Animation {
  AnimationIndex: number;
  Brightness: number;
  KeyFrameCount: number;
  Speed: number;
}

const COLOURS = ['RGB0', 'RGB1', 'RGB2', 'RGB3', 'RGB4'];

const light = (state: AppState): PlainRecord | undefined => part(currentProfile(state), 'Light');
const animationOf = (state: AppState, index: number): PlainRecord | undefined =>
  part(light(state), `Animation${index}`);

const copyColour = (target: PlainRecord | undefined, colour: object | undefined): void =>
  write(target, colour ? pick(colour as PlainRecord, 'R G B') : {});

const copyColours = (target: PlainRecord | undefined, source: PlainRecord | undefined): void =>
  COLOURS.forEach((name) => copyColour(part(target, name), part(source, name)));

function setAnimation(state: AppState, info: Animation): PlainRecord | undefined {
  const { AnimationIndex, Brightness, KeyFrameCount, Speed } = info;
  const animation = animationOf(state, AnimationIndex);
  write(animation, { EffectCount: 5, Brightness, KeyFrameCount, Speed });
  return animation;
}

function reorderFrame(animation: PlainRecord | undefined, oldIndex: number, newIndex: number): void {
  const frame = (index: number): PlainRecord | undefined => part(animation, `Frame${index}`);
  const moved = Object.fromEntries(COLOURS.map((name) => [name, { ...part(frame(oldIndex), name) }]));
  const step = Math.sign(newIndex - oldIndex);
  for (let index = oldIndex; index * step < newIndex * step; index += step)
    copyColours(frame(index), frame(index + step));
  copyColours(frame(newIndex), moved);
}

// keys

interface KeyTarget {
  originalKey: string;
  targetKey: string;
}

const DIRECTIONS = ['Up', 'Under', 'Left', 'Right'];
/** What comes before the direction in the names of their keys. */
const prefixes: Readonly<Record<string, string>> = { DPad: '', LS: 'LS', RS: 'RS' };

function mapKey(state: AppState, { originalKey, targetKey }: KeyTarget): void {
  const profile = currentProfile(state);
  const keys = part(profile, 'KeyMappings');
  if (!keys) return;
  keys[originalKey] = targetKey;
  const prefix = prefixes[targetKey];
  // As a single key, it has no directions.
  if (prefix === undefined) return;
  if (originalKey === 'DPad') for (const direction of DIRECTIONS) keys[direction] = prefix + direction;
  if (originalKey === 'LS' && prefix) {
    const isReversed = targetKey === 'RS';
    keys.FL1 = isReversed ? 'R3' : 'FL1';
    write(part(profile, 'LeftStick'), { StickReverse: isReversed });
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

function clearProfile(held: PlainRecord | undefined, defaults: PlainRecord): void {
  const keys = part(held, 'KeyMappings') ?? {};
  for (const key of Object.keys(keys)) keys[key] = key;
  for (const name of COPIED_SECTIONS) {
    const target = part(held, name);
    if (target) deepAssign(target, part(defaults, name));
  }
  for (const name of ['Sensor', 'TriggerConfig']) {
    const target = part(held, name) ?? {};
    for (const field of Object.keys(target)) target[field] = null;
  }
}

const SENSOR = {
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

interface CatalogueRow {
  Model: string;
  PackedFirmware?: FirmwarePackage | null;
}

/** Versions of unlike form are never older. */
function isOlder(version: string | undefined, than: string | undefined): boolean {
  const [held, other] = [version, than].map((text) => (text ? text.split('.').map(Number) : []));
  if (held!.length !== other!.length || ![...held!, ...other!].every(Number.isInteger)) return false;
  const first = held!.findIndex((group, place) => group !== other![place]);
  return first >= 0 && held![first]! < other![first]!;
}

function offerRemotePackage(device: DeviceRecord, { PackedFirmware: remote }: CatalogueRow): void {
  const held = device.dfuPackageInfo;
  if (!held || !remote || held.RemoteVersion) return;
  const { Version: LocalVersion, Path: LocalPath } = held;
  const { Version: RemoteVersion, Path: RemotePath } = remote;
  Object.assign(held, { RemoteVersion, RemotePath, LocalVersion, LocalPath });
  if (isOlder(LocalVersion, RemoteVersion)) Object.assign(held, { Version: RemoteVersion, Path: RemotePath });
  held.hasUpdate = isOlder(device.fwVersion, held.Version);
}

export const legacyMutations = {
  SET_ANIMATIONS: row(undefined, (state, { Light }: { Light: PlainRecord }) => {
    const held = light(state);
    if (held) deepAssign(held, Light);
  }),
  SET_ANIMATION_INFO: row('setAnimationInfo', (state, info: Animation & { Frames: PlainRecord[] }) => {
    const animation = setAnimation(state, info);
    info.Frames.forEach((frame, index) => copyColours(part(animation, `Frame${index}`), frame));
  }),
  SET_BASICLIGHT: row('setBasicLight', (state, info: Animation) => void setAnimation(state, info)),
  SET_FRAMEINFO: row(
    'setFrameInfo',
    (state, at: { animationIndex: number; frameIndex: number; rgbIndex: number; rgb: Rgb }) => {
      const frame = part(animationOf(state, at.animationIndex), `Frame${at.frameIndex}`);
      copyColour(part(frame, `RGB${at.rgbIndex}`), at.rgb);
    },
  ),
  REORDER_FRAME: row(
    'reorderFrame',
    (state, move: { animationIndex: number; oldIndex: number; newIndex: number }) =>
      reorderFrame(animationOf(state, move.animationIndex), move.oldIndex, move.newIndex),
  ),
  SET_ANIMATION_INDEX: row('setAnimationIndex', (state, { animationIndex }: { animationIndex: number }) =>
    write(light(state), { ConfigIndex: animationIndex }),
  ),

  UPDATE_DEVICELIST_APPMODEL: row('setDeviceList', (state, devices: DeviceRecord[]) =>
    devices.forEach((device) => putDevice(state, device)),
  ),
  SET_MAPPING: row('clearDeviceMapping', (state, { config }: { config: Record<string, string> }) => {
    const keys = part(currentProfile(state), 'KeyMappings');
    if (keys) deepAssign(keys, config);
  }),
  CLEAR_DEVICEID_PROFILE_APPMODEL: row(
    'clearDeviceProfile',
    (state, at: { deviceId: string; profileIndex: ProfileSlot; profile: PlainRecord }) =>
      clearProfile(profileOf(findDevice(state, at.deviceId), at.profileIndex), at.profile),
  ),
  MAPPING_KEY_APPMODE: row('mappingKey', mapKey),
  MAPPING_KEY_LIST_APPMODE: row('mappingKeyList', (state, keys: KeyTarget[]) =>
    keys.forEach((key) => mapKey(state, key)),
  ),
  PROFILE_RENAME_APPMODE: row(
    'profileRename',
    (state, { profileIndex, profileName }: { profileIndex: ProfileSlot; profileName: string }) => {
      const device = currentDevice(state);
      const { profileNames = [] } = (device ?? {}) as { profileNames?: PlainRecord[] };
      const entry = profileNames.find((name) => name.profileIndex === profileIndex);
      if (entry) entry.profileName = profileName;
      if (device?.currentProfileIndex === profileIndex)
        write(currentProfile(state), { ProfileName: profileName });
    },
  ),

  SET_SENSOR: row('setSensor', (state, sensor: Partial<typeof SENSOR>) => {
    const profile = currentProfile(state);
    if (profile) profile.Sensor = deepAssign({ ...SENSOR }, sensor);
  }),
  SET_TRIGGER: section(
    'setTrigger',
    'TriggerConfig',
    'LeftTriggerCenterDeadzone LeftTriggerEdgeDeadzone RightTriggerCenterDeadzone RightTriggerEdgeDeadzone ' +
      'EnableQuickTrigger_Left EnableQuickTrigger_Right',
  ),
  SET_STICK: section(
    'setStick',
    'StickConfig',
    'LeftStickCenterDeadzone LeftStickEdgeDeadzone LeftStickEnableRawDeadzon RightStickCenterDeadzone ' +
      'RightStickEdgeDeadzone RightStickEnableRawDeadzon SwapDPadAndLeftStick DPadDiagonalLock',
  ),
  SET_MOTION: section(
    'setMotion',
    'MotionConfig',
    'ResponseLevel AntiDeadzone OriginalData1 TargetData1 OriginalData2 TargetData2 MapSelection ' +
      'ActivateButton ActivateBehavior ActiveAxis MotionAxis ReversHorizontal ReversVertical',
  ),
  SET_MOTORS: section('setMotors', 'MotorConfig', 'LeftVibration RightVibration'),
  SET_AUDIO: section('setAudio', 'AudioConfig', 'Volume Mute Mixe MicMute MicSensitivity'),
  SET_DPAD: section('setDPad', 'DPadConfig', 'T TR R RB B BL L LT BalancedInput'),
  SET_EXTENDDATA: row('setExtendData', (state, values: PlainRecord) => {
    const given = Object.entries(pick(values, EXTEND_FIELDS)).filter(([, value]) => (value ?? null) !== null);
    write(currentProfile(state), Object.fromEntries(given));
  }),

  UPDATE_FIRMWARE_PACKAGE: row('updateFirmwarePackage', (state, catalogue: CatalogueRow[]) => {
    for (const device of state.Devices) {
      const match = catalogue.find(({ Model }) => Model === device.model);
      if (match) offerRemotePackage(device, match);
    }
  }),
  SET_SHOWQUICKACTION: row('setShowQuickAction', (state, flag: boolean) => {
    state.showQuickAction = flag;
  }),
  SET_ISUPDATING: row('setIsUpdating', (state, flag: boolean) => void (state.isUpdating = flag)),
} as const;
