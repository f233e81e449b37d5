import { computed } from 'vue';
import type { DeviceRecord, SpecialKeys } from '#common/records/device.ts';
import {
  isDual,
  type AnyGamepadState,
  type DualGamepadState,
  type GamepadState,
  type GamepadStateChange,
  type StickPosition,
} from '#common/records/gamepad.ts';
import { Bus, EventBus, type BroadcastEvents, type Direction } from '../messages/buses.ts';
import { isRecordingMacro } from '../store/macro-recording.ts';
import { store } from '../store/store.ts';
import { keepInput, latestInput, shownSide } from './latest-input.ts';
import { pressDirection, releaseDirection, resetNavigation } from './navigation-repeat.ts';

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

function emitKey(event: 'onGamepadKeyPressDown' | 'onGamepadKeyPressUp', key: string, device: Roles): void {
  const emit = (name: string, originalKey: string): void =>
    void Bus.emit(event, { key: name, deviceId: device.deviceId, payload: { originalKey } });
  const role = roleOf(key, device);
  if (role) emit(role, role);
  emit(nameOf(key, device), key);
}

/** What is down on the current controller, by all names that the views hear. */
export function heldKeys(): Set<string> {
  const device = roles.value.get(store.getters.getCurrentDevice?.deviceId ?? '') ?? unlisted;
  const input = latestInput();
  const pressed = Object.keys(input).filter((key) => input[key] === true);
  return new Set(pressed.flatMap((key) => [roleOf(key, device) ?? [], nameOf(key, device)].flat()));
}

/** A diagonal has none, as its two neighbours are pressed with it. */
function directionOf(key: string, { special }: Roles): Direction | undefined {
  const [prefix = '', direction = '', second] = key.split('_');
  return second || !special.NavigationKeys.includes(prefix) ? undefined : directions[direction];
}

/** Of what a macro records, only a release is heard: it may end what was pressed before. */
function changeKey(key: string, isPressed: boolean, device: Roles): void {
  if (isPressed && device.isRecording) return;
  const direction = directionOf(key, device);
  if (direction && isPressed) pressDirection(direction);
  else if (direction) releaseDirection(direction);
  emitKey(isPressed ? 'onGamepadKeyPressDown' : 'onGamepadKeyPressUp', key, device);
}

function tellKeys(device: Roles, from: GamepadState, to: GamepadState): void {
  for (const key in to) {
    const value = to[key];
    if (value === from[key]) continue;
    if (typeof value === 'boolean') changeKey(key, value, device);
    else if (key === 'Directional' && !device.isRecording)
      emitKey('onGamepadKeyPressDown', `${key}_${value}`, device);
  }
}

type StickEvent = Extract<keyof BroadcastEvents, `onGamepad${string}Moving`>;

function tellStick(event: StickEvent, from: StickPosition, to: StickPosition): void {
  if (from.x !== to.x || from.y !== to.y) EventBus.emit(event, to);
}

function tellChanges(device: Roles, from: GamepadState, to: GamepadState): void {
  tellStick('onGamepadLSMoving', from.ls, to.ls);
  tellStick('onGamepadRSMoving', from.rs, to.rs);
  if (store.getters.isFocused) tellKeys(device, from, to);
  const { LeftTrigger, RightTrigger } = to;
  if (from.LeftTrigger !== LeftTrigger || from.RightTrigger !== RightTrigger)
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
  keepInput(path, newState);
  const device = roles.value.get(path) ?? unlisted;
  if (!isDual(oldState) || !isDual(newState)) {
    const plain = (state: AnyGamepadState): GamepadState => (isDual(state) ? state.Mapped : state);
    return tellChanges(device, plain(oldState), plain(newState));
  }
  if (device.isSilent) return;
  tellStick('onGamepadRawLSMoving', oldState.Original.ls, newState.Original.ls);
  tellStick('onGamepadRawRSMoving', oldState.Original.rs, newState.Original.rs);
  const [from, to] = [oldState, newState].map((state) => chosenState(state, device, isButtonTest()));
  tellChanges(device, from!, to!);
}

/** What a controller held when it went is held no longer. */
export function resetAllInput(): void {
  resetNavigation();
  const { ls, rs, LeftTrigger, RightTrigger } = latestInput();
  EventBus.emit('onGamepadLSMoving', ls);
  EventBus.emit('onGamepadRSMoving', rs);
  Bus.emit('onTriggerChange', { LeftTrigger, RightTrigger });
}
