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
import {
  combinedInput,
  displayedState,
  getInput,
  latestInput,
  neutralInput,
  removeInput,
  updateInput,
} from './latest-input.ts';
import { pressDirection, releaseDirection } from './navigation-repeat.ts';
import { pressKey } from './press-guard.ts';

const defaultSpecialKeys: SpecialKeys = {
  SelectBtn: ['CRO'],
  CancelBtn: ['CIR'],
  NavigationKeys: ['LS', 'DPad'],
};

/** These keys drive the program as they are printed on the controller, whatever it maps them to. */
const defaultUnmappedKeys = [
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

/** How a controller's keys drive the program. Without a device record, the defaults. */
const keySettingsOf = (device?: DeviceRecord) => ({
  deviceId: device?.uniqueId,
  labels: device?.Mapping ?? {},
  specialKeys: device?.Special ?? defaultSpecialKeys,
  unmappedKeys: device?.GamepadInputDispatch?.originalFirstKeys ?? defaultUnmappedKeys,
  isDisabled: device?.GamepadInputDispatch?.mode === 'disabled',
  isRecording: isRecordingMacro(device),
});
type KeySettings = ReturnType<typeof keySettingsOf>;

const defaultKeySettings = keySettingsOf();
/** By the controllers' paths, which are also their `deviceId`. */
const keySettings = computed(
  () => new Map(store.getters.getDevices.map((device) => [device.deviceId, keySettingsOf(device)])),
);

function commandOf(key: string, { specialKeys }: KeySettings): 'Select' | 'Cancel' | undefined {
  if (specialKeys.SelectBtn.includes(key)) return 'Select';
  return specialKeys.CancelBtn.includes(key) ? 'Cancel' : undefined;
}

const labelOf = (key: string, { labels }: KeySettings): string => labels[key] || key;

const releaseKey = (release: KeyPress): void => void Bus.emit('onGamepadKeyPressUp', release);

/** Emits a press or release under the name of the key's command, if it has one, and then under its label. */
function emitKey(emit: typeof pressKey, key: string, settings: KeySettings, isLost = false): void {
  const emitAs = (name: string, originalKey: string): void =>
    emit({ key: name, deviceId: settings.deviceId, payload: { originalKey }, isLost });
  const command = commandOf(key, settings);
  if (command) emitAs(command, command);
  emitAs(labelOf(key, settings), key);
}

const pressedKeys = (input: GamepadState): string[] =>
  Object.keys(input).filter((key) => input[key] === true);

/** The keys that are held on the current controller, under all names that key events give them. */
export function heldKeys(): Set<string> {
  const settings =
    keySettings.value.get(store.getters.getCurrentDevice?.deviceId ?? '') ?? defaultKeySettings;
  const namesOf = (key: string): string[] => {
    const command = commandOf(key, settings);
    return command ? [command, labelOf(key, settings)] : [labelOf(key, settings)];
  };
  return new Set(pressedKeys(latestInput()).flatMap(namesOf));
}

/** Where a key moves the focus. Diagonal keys don't: both of their directions are reported as pressed, too. */
function directionOf(key: string, { specialKeys }: KeySettings): Direction | undefined {
  const [control = '', direction = '', secondDirection] = key.split('_');
  return secondDirection || !specialKeys.NavigationKeys.includes(control) ? undefined : directions[direction];
}

/** Paths of the controllers that have stopped reporting. */
const silentControllers = new Set<string>();

/**
 * While the current controller records a macro, presses on other controllers are ignored, too. They count again if the
 * recording controller stops reporting, as it can't report the end of the recording either.
 */
function isForMacro(settings: KeySettings): boolean {
  const device = store.getters.getCurrentDevice;
  return settings.isRecording || (isRecordingMacro(device) && !silentControllers.has(device!.deviceId));
}

/** Presses are ignored during a macro recording. Releases are not: the key may have been pressed before it. */
function changeKey(key: string, isPressed: boolean, settings: KeySettings, isLost = false): void {
  if (isPressed && isForMacro(settings)) return;
  const direction = directionOf(key, settings);
  if (direction && isPressed) pressDirection(direction);
  else if (direction) releaseDirection(direction);
  emitKey(isPressed ? pressKey : releaseKey, key, settings, isLost);
}

function emitChangedKeys(settings: KeySettings, oldState: GamepadState, newState: GamepadState): void {
  for (const key in newState) {
    const value = newState[key];
    if (value === oldState[key]) continue;
    if (typeof value === 'boolean') changeKey(key, value, settings);
    else if (key === 'Directional' && !isForMacro(settings)) emitKey(pressKey, `${key}_${value}`, settings);
  }
}

/** The sticks and triggers that were emitted last. */
let emittedInput = neutralInput;

function emitSticksAndTriggers(): void {
  const previous = emittedInput;
  emittedInput = combinedInput();
  const { rs, LeftTrigger, RightTrigger } = emittedInput;
  if (!isSame(rs, previous.rs)) EventBus.emit('onGamepadRSMoving', rs);
  if (LeftTrigger !== previous.LeftTrigger || RightTrigger !== previous.RightTrigger)
    Bus.emit('onTriggerChange', { LeftTrigger, RightTrigger });
}

/** The state whose keys are emitted. Outside the button test, some keys ignore the controller's remapping. */
function stateForKeys(dual: DualGamepadState, settings: KeySettings, isButtonTest: boolean): GamepadState {
  if (isButtonTest) return displayedState(dual);
  const state = { ...dual.Mapped };
  for (const key of settings.unmappedKeys) state[key] = dual.Original[key];
  return state;
}

/** Emits what has changed on a controller. While the window is in the background, only sticks and triggers. */
export function dispatchGamepadState(
  { path, oldState, newState }: GamepadStateChange,
  isButtonTest: () => boolean,
): void {
  silentControllers.delete(path);
  const settings = keySettings.value.get(path) ?? defaultKeySettings;
  const areDual = isDual(oldState) && isDual(newState);
  if (areDual && settings.isDisabled) return;
  updateInput(path, newState);
  emitSticksAndTriggers();
  if (!store.getters.isFocused) return;
  const singleState = (state: AnyGamepadState): GamepadState => {
    if (!isDual(state)) return state;
    return areDual ? stateForKeys(state, settings, isButtonTest()) : state.Mapped;
  };
  emitChangedKeys(settings, singleState(oldState), singleState(newState));
}

/** Releases all keys that were held in a controller's last input, without clicking anything. */
function releaseKeys(
  lastInput: AnyGamepadState | undefined,
  settings: KeySettings,
  isButtonTest: boolean,
): void {
  if (!lastInput || !store.getters.isFocused) return;
  const state = isDual(lastInput) ? stateForKeys(lastInput, settings, isButtonTest) : lastInput;
  for (const key of pressedKeys(state)) changeKey(key, false, settings, true);
}

/**
 * For a controller that has stopped reporting: releases its keys, as their real release may never arrive. Triggers keep
 * their position: the motors that follow them can't be reached either before the controller reports again.
 */
export function releaseSilentController(path: string, isButtonTest: () => boolean): void {
  silentControllers.add(path);
  const input = getInput(path);
  releaseKeys(input, keySettings.value.get(path) ?? defaultKeySettings, isButtonTest());
  // A right stick that stayed tilted would go on scrolling the page, against the mouse wheel.
  const states = input ? (isDual(input) ? [input.Mapped, input.Original] : [input]) : [];
  for (const state of states) state.rs = neutralInput.rs;
  emitSticksAndTriggers();
}

function releaseRemovedController(path: string, settings: KeySettings, isButtonTest: boolean): void {
  silentControllers.delete(path);
  const lastInput = removeInput(path);
  emitSticksAndTriggers();
  releaseKeys(lastInput, settings, isButtonTest);
}

/** Releases what a controller held when it was disconnected. Call once. */
export function watchRemovedControllers(isButtonTest: () => boolean): void {
  watch(keySettings, (present, previous) => {
    for (const [path, settings] of previous)
      if (!present.has(path)) releaseRemovedController(path, settings, isButtonTest());
  });
}
