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
/** The key settings of all connected controllers, by the controllers' paths, which are also their `deviceId`. */
const settingsByPath = computed(
  () => new Map(store.getters.getDevices.map((device) => [device.deviceId, keySettingsOf(device)])),
);
const settingsFor = (path = ''): KeySettings => settingsByPath.value.get(path) ?? defaultKeySettings;

/** What a key does in the program: it selects the focused element, or goes back. Undefined for most keys. */
function commandOf(key: string, { specialKeys }: KeySettings): 'Select' | 'Cancel' | undefined {
  if (specialKeys.SelectBtn.includes(key)) return 'Select';
  if (specialKeys.CancelBtn.includes(key)) return 'Cancel';
  return undefined;
}

/** The name that is printed on a key. */
const labelOf = (key: string, { labels }: KeySettings): string => labels[key] || key;

const releaseKey = (release: KeyPress): void => void Bus.emit('onGamepadKeyPressUp', release);

/**
 * Emits one press or release of a key as up to two events: one for the key's command, such as "Select", and then one
 * for its label, such as "A".
 */
function emitKey(emit: (press: KeyPress) => void, key: string, settings: KeySettings, isLost = false): void {
  const emitAs = (name: string, originalKey: string): void =>
    emit({ key: name, deviceId: settings.deviceId, payload: { originalKey }, isLost });
  const command = commandOf(key, settings);
  if (command) emitAs(command, command);
  emitAs(labelOf(key, settings), key);
}

const pressedKeys = (input: GamepadState): string[] =>
  Object.keys(input).filter((key) => input[key] === true);

/** The keys that are held on the current controller: their labels, and the commands that they give. */
export function heldKeys(): Set<string> {
  const settings = settingsFor(store.getters.getCurrentDevice?.deviceId);
  const names = new Set<string>();
  for (const key of pressedKeys(latestInput())) {
    const command = commandOf(key, settings);
    if (command) names.add(command);
    names.add(labelOf(key, settings));
  }
  return names;
}

/**
 * The direction in which a key such as "DPad_Up" moves the focus. Undefined for keys that don't move it. Diagonals such
 * as "DPad_Up_Right" don't, as "DPad_Up" and "DPad_Right" are reported, too.
 */
function directionOf(key: string, { specialKeys }: KeySettings): Direction | undefined {
  const [control = '', direction = '', secondDirection] = key.split('_');
  if (secondDirection || !specialKeys.NavigationKeys.includes(control)) return undefined;
  return directions[direction];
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

/**
 * Lets a key that was pressed or released drive the program: it moves the focus, if it is a key for that, and is
 * emitted. Presses are ignored during a macro recording. Releases are not: the key may have been pressed before it.
 */
function handleKey(key: string, isPressed: boolean, settings: KeySettings, isLost = false): void {
  if (isPressed && isForMacro(settings)) return;
  const direction = directionOf(key, settings);
  if (direction && isPressed) pressDirection(direction);
  else if (direction) releaseDirection(direction);
  emitKey(isPressed ? pressKey : releaseKey, key, settings, isLost);
}

/** Handles all keys that were pressed or released between two states of a controller. */
function handleChangedKeys(settings: KeySettings, oldState: GamepadState, newState: GamepadState): void {
  for (const key in newState) {
    const value = newState[key];
    if (value === oldState[key]) continue;
    if (typeof value === 'boolean') handleKey(key, value, settings);
    // The D-pad's hat value is a digit. Each new one is emitted as the press of a key, such as "Directional_3".
    else if (key === 'Directional' && !isForMacro(settings)) emitKey(pressKey, `${key}_${value}`, settings);
  }
}

/** The right stick and the triggers that were emitted last. */
let emittedInput = neutralInput;

/** Emits the right stick and the triggers of all controllers together, if they have moved since the last call. */
function emitSticksAndTriggers(): void {
  const previous = emittedInput;
  emittedInput = combinedInput();
  const { rs, LeftTrigger, RightTrigger } = emittedInput;
  const haveTriggersMoved = LeftTrigger !== previous.LeftTrigger || RightTrigger !== previous.RightTrigger;
  if (!isSame(rs, previous.rs)) EventBus.emit('onGamepadRSMoving', rs);
  if (haveTriggersMoved) Bus.emit('onTriggerChange', { LeftTrigger, RightTrigger });
}

/**
 * For a controller that reports its input before and after its own remapping: the state whose keys are emitted. Most keys
 * are emitted as they are mapped, and those in `unmappedKeys` as they are printed. The button test emits what it shows.
 */
function stateForKeys(input: DualGamepadState, settings: KeySettings, isButtonTest: boolean): GamepadState {
  if (isButtonTest) return displayedState(input);
  const state = { ...input.Mapped };
  for (const key of settings.unmappedKeys) state[key] = input.Original[key];
  return state;
}

/**
 * Lets new input of a controller drive the program: stores it for the views, and emits what has changed. While the
 * window is in the background, keys are not emitted.
 */
export function dispatchGamepadState(
  { path, oldState, newState }: GamepadStateChange,
  isButtonTest: () => boolean,
): void {
  silentControllers.delete(path);
  const settings = settingsFor(path);
  const areDual = isDual(oldState) && isDual(newState);
  if (areDual && settings.isDisabled) return;
  updateInput(path, newState);
  emitSticksAndTriggers();
  if (!store.getters.isFocused) return;
  const keysIn = (state: AnyGamepadState): GamepadState => {
    if (!isDual(state)) return state;
    return areDual ? stateForKeys(state, settings, isButtonTest()) : state.Mapped;
  };
  handleChangedKeys(settings, keysIn(oldState), keysIn(newState));
}

/** Releases all keys that were held in a controller's last input, without clicking anything. */
function releaseKeys(
  lastInput: AnyGamepadState | undefined,
  settings: KeySettings,
  isButtonTest: boolean,
): void {
  if (!lastInput || !store.getters.isFocused) return;
  const state = isDual(lastInput) ? stateForKeys(lastInput, settings, isButtonTest) : lastInput;
  const isLost = true;
  for (const key of pressedKeys(state)) handleKey(key, false, settings, isLost);
}

function centreRightStick(input: AnyGamepadState): void {
  const states = isDual(input) ? [input.Mapped, input.Original] : [input];
  for (const state of states) state.rs = neutralInput.rs;
}

/**
 * For a controller that has stopped reporting: releases its keys, as their real release may never arrive. Triggers keep
 * their position: the motors that follow them can't be reached either before the controller reports again.
 */
export function releaseSilentController(path: string, isButtonTest: () => boolean): void {
  silentControllers.add(path);
  const input = getInput(path);
  releaseKeys(input, settingsFor(path), isButtonTest());
  // A right stick that stayed tilted would go on scrolling the page, against the mouse wheel.
  if (input) centreRightStick(input);
  emitSticksAndTriggers();
}

/** For a controller that was disconnected: forgets its input, and releases its keys. */
function releaseRemovedController(path: string, settings: KeySettings, isButtonTest: boolean): void {
  silentControllers.delete(path);
  const lastInput = removeInput(path);
  emitSticksAndTriggers();
  releaseKeys(lastInput, settings, isButtonTest);
}

/** Releases what a controller held when it was disconnected. Call once. */
export function watchRemovedControllers(isButtonTest: () => boolean): void {
  watch(settingsByPath, (connected, previouslyConnected) => {
    for (const [path, settings] of previouslyConnected)
      if (!connected.has(path)) releaseRemovedController(path, settings, isButtonTest());
  });
}
