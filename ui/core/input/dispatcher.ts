import { computed, watch } from 'vue';
import type { DeviceRecord, SpecialKeys } from '#common/records/device.ts';
import {
  isDual,
  type AnyGamepadState,
  type DualGamepadState,
  type GamepadState,
  type GamepadStateChange,
} from '#common/records/gamepad.ts';
import { Bus, EventBus, type Direction, type KeyPress } from '../messages/buses.ts';
import { isRecordingMacro } from '../store/macro-recording.ts';
import { store } from '../store/store.ts';
import { isSame } from '../utils/plain-records.ts';
import { pressKey } from './fresh-focus.ts';
import {
  atRest,
  farthestInput,
  forgetInput,
  keepInput,
  keptInput,
  latestInput,
  shownSide,
} from './latest-input.ts';
import { pressDirection, releaseDirection } from './navigation-repeat.ts';

const usualKeys: SpecialKeys = {
  SelectBtn: ['CRO'],
  CancelBtn: ['CIR'],
  NavigationKeys: ['LS', 'DPad'],
};

/** These drive the program as they are printed on the controller, whatever it maps them to. */
const usualUnmappedKeys = [
  'CRO',
  'CIR',
  'Directional',
  'DPad_Up',
  'DPad_Down',
  'DPad_Left',
  'DPad_Right',
  'LS_Up',
  'LS_Down',
  'LS_Left',
  'LS_Right',
  'L1',
  'R1',
  'L2',
  'R2',
];

const directions: Readonly<Record<string, Direction>> = {
  Up: 'up',
  Down: 'down',
  Left: 'left',
  Right: 'right',
};

/** How a device's keys drive the program. Also good for one that is not listed. */
const rolesOf = (device?: DeviceRecord) => ({
  deviceId: device?.uniqueId,
  names: device?.Mapping ?? {},
  special: device?.Special ?? usualKeys,
  unmappedKeys: device?.GamepadInputDispatch?.originalFirstKeys ?? usualUnmappedKeys,
  isSilent: device?.GamepadInputDispatch?.mode === 'disabled',
  isRecording: isRecordingMacro(device),
});
type Roles = ReturnType<typeof rolesOf>;

const unlisted = rolesOf();
const roles = computed(
  () => new Map(store.getters.getDevices.map((device) => [device.deviceId, rolesOf(device)])),
);

/** What it does for the program, if anything. */
function roleOf(key: string, { special }: Roles): 'Select' | 'Cancel' | undefined {
  if (special.SelectBtn.includes(key)) return 'Select';
  return special.CancelBtn.includes(key) ? 'Cancel' : undefined;
}

const nameOf = (key: string, { names }: Roles): string => names[key] || key;

const releaseKey = (change: KeyPress): void => void Bus.emit('onGamepadKeyPressUp', change);

/** By all its names. */
function tellKey(tell: typeof pressKey, key: string, device: Roles, isLost = false): void {
  const tellAs = (name: string, originalKey: string): void =>
    tell({ key: name, deviceId: device.deviceId, payload: { originalKey }, isLost });
  const role = roleOf(key, device);
  if (role) tellAs(role, role);
  tellAs(nameOf(key, device), key);
}

const pressedIn = (input: GamepadState): string[] => Object.keys(input).filter((key) => input[key] === true);

/** What is down on the current controller, by all names that the views hear. */
export function heldKeys(): Set<string> {
  const device = roles.value.get(store.getters.getCurrentDevice?.deviceId ?? '') ?? unlisted;
  return new Set(
    pressedIn(latestInput()).flatMap((key) => [roleOf(key, device) ?? [], nameOf(key, device)].flat()),
  );
}

/** A diagonal has none, as its two neighbours are pressed with it. */
function directionOf(key: string, { special }: Roles): Direction | undefined {
  const [prefix = '', direction = '', second] = key.split('_');
  return second || !special.NavigationKeys.includes(prefix) ? undefined : directions[direction];
}

/** While the current controller records a macro, no other one disturbs it. */
const isForMacro = (device: Roles): boolean =>
  device.isRecording || isRecordingMacro(store.getters.getCurrentDevice);

/** Of what a macro records, only a release is heard: it may end what was pressed before. */
function changeKey(key: string, isPressed: boolean, device: Roles, isLost = false): void {
  if (isPressed && isForMacro(device)) return;
  const direction = directionOf(key, device);
  if (direction && isPressed) pressDirection(direction);
  else if (direction) releaseDirection(direction);
  tellKey(isPressed ? pressKey : releaseKey, key, device, isLost);
}

function tellKeys(device: Roles, from: GamepadState, to: GamepadState): void {
  for (const key in to) {
    const value = to[key];
    if (value === from[key]) continue;
    if (typeof value === 'boolean') changeKey(key, value, device);
    else if (key === 'Directional' && !isForMacro(device)) tellKey(pressKey, `${key}_${value}`, device);
  }
}

/** What the views have heard of sticks and triggers. */
let told = atRest;

function tellTravel(): void {
  const before = told;
  told = farthestInput();
  const { rs, LeftTrigger, RightTrigger } = told;
  if (!isSame(rs, before.rs)) EventBus.emit('onGamepadRSMoving', rs);
  if (LeftTrigger !== before.LeftTrigger || RightTrigger !== before.RightTrigger)
    Bus.emit('onTriggerChange', { LeftTrigger, RightTrigger });
}

/** Tests show one side as it is; everywhere else some keys count as they are printed. */
function chosenState(dual: DualGamepadState, device: Roles, isButtonTest: boolean): GamepadState {
  if (isButtonTest) return shownSide(dual);
  const state = { ...dual.Mapped };
  for (const key of device.unmappedKeys) state[key] = dual.Original[key];
  return state;
}

/** Tells the views what has changed on a controller. Sticks and triggers also while the window is in the background. */
export function dispatchGamepadState(
  { path, oldState, newState }: GamepadStateChange,
  isButtonTest: () => boolean,
): void {
  const device = roles.value.get(path) ?? unlisted;
  const areDual = isDual(oldState) && isDual(newState);
  if (areDual && device.isSilent) return;
  keepInput(path, newState);
  tellTravel();
  if (!store.getters.isFocused) return;
  const sideOf = (state: AnyGamepadState): GamepadState => {
    if (!isDual(state)) return state;
    return areDual ? chosenState(state, device, isButtonTest()) : state.Mapped;
  };
  tellKeys(device, sideOf(oldState), sideOf(newState));
}

function letGoKeys(input: AnyGamepadState | undefined, device: Roles, isButtonTest: boolean): void {
  if (!input || !store.getters.isFocused) return;
  const last = isDual(input) ? chosenState(input, device, isButtonTest) : input;
  for (const key of pressedIn(last)) changeKey(key, false, device, true);
}

/** The release of a key can be lost with the link. Motors hear of a trigger as soon as they can hear anything. */
export function dispatchSilence(path: string, isButtonTest: () => boolean): void {
  const kept = keptInput(path);
  letGoKeys(kept, roles.value.get(path) ?? unlisted, isButtonTest());
  // Else the page would scroll on by itself, whatever the wheel does.
  for (const side of kept ? (isDual(kept) ? [kept.Mapped, kept.Original] : [kept]) : []) side.rs = atRest.rs;
  tellTravel();
}

/** What a controller held when it went is held no longer. */
function letGoAll(path: string, device: Roles, isButtonTest: boolean): void {
  const input = forgetInput(path);
  tellTravel();
  letGoKeys(input, device, isButtonTest);
}

/** Call once. */
export function followLeaving(isButtonTest: () => boolean): void {
  watch(roles, (present, before) => {
    for (const [path, device] of before) if (!present.has(path)) letGoAll(path, device, isButtonTest());
  });
}
