import { computed, watch } from 'vue';
import type { DeviceRecord, SpecialKeys } from '#common/records/device.ts';
import {
  isDualState,
  type AnyGamepadState,
  type DualGamepadState,
  type GamepadState,
  type GamepadStateChange,
} from '#common/records/gamepad.ts';
import { Bus, EventBus, type Direction, type KeyPress } from '../messages/buses.ts';
import { isRecordingMacro } from '../store/macro-recording.ts';
import { store } from '../store/store.ts';
import { isSame } from '../utils/plain-objects.ts';
import {
  combinedInput,
  currentControllerInput,
  displayedState,
  getInput,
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

const defaultKeysUsedAsPrinted = [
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

/** How a controller's keys operate the program. */
interface KeySettings {
  /** The `deviceId` in the events of the controller's keys. */
  uniqueId?: string;
  /** What is printed on each key, such as "A" on the key "CRO". By default, this is the key's name. */
  labels: Record<string, string>;
  specialKeys: SpecialKeys;
  /** These keys do in the program what is printed on them, even if the player has mapped them to other keys. */
  keysUsedAsPrinted: string[];
  /** Dual input of this controller is ignored. The catalogue of controllers can demand that. */
  ignoresDualInput: boolean;
  isRecording: boolean;
}

/** Returns how the keys of a controller operate the program. Without a controller, returns the defaults. */
function readKeySettings(device?: DeviceRecord): KeySettings {
  const dualInputRules = device?.GamepadInputDispatch;
  return {
    uniqueId: device?.uniqueId,
    labels: device?.Mapping ?? {},
    specialKeys: device?.Special ?? defaultSpecialKeys,
    keysUsedAsPrinted: dualInputRules?.originalFirstKeys ?? defaultKeysUsedAsPrinted,
    ignoresDualInput: dualInputRules?.mode === 'disabled',
    isRecording: isRecordingMacro(device),
  };
}

const defaultKeySettings = readKeySettings();
const keySettingsById = computed(
  () => new Map(store.getters.getDevices.map((device) => [device.deviceId, readKeySettings(device)])),
);
const keySettingsOf = (deviceId = ''): KeySettings =>
  keySettingsById.value.get(deviceId) ?? defaultKeySettings;

/** What a key does: "Select" presses the focused element, and "Cancel" goes back. Most keys do neither. */
function actionOf(key: string, { specialKeys }: KeySettings): 'Select' | 'Cancel' | undefined {
  if (specialKeys.SelectBtn.includes(key)) return 'Select';
  if (specialKeys.CancelBtn.includes(key)) return 'Cancel';
  return undefined;
}

const labelOf = (key: string, { labels }: KeySettings): string => labels[key] || key;

/** The events of a key: first one for its action ("Select" or "Cancel"), if it has any, then one for its label. */
function eventsOf(key: string, settings: KeySettings): KeyPress[] {
  const eventFor = (name: string, originalKey: string): KeyPress => ({
    key: name,
    deviceId: settings.uniqueId,
    payload: { originalKey },
  });
  const labelEvent = eventFor(labelOf(key, settings), key);
  const action = actionOf(key, settings);
  // The event for an action doesn't tell which key was pressed.
  return action ? [eventFor(action, action), labelEvent] : [labelEvent];
}

const pressedKeys = (input: GamepadState): string[] =>
  Object.keys(input).filter((key) => input[key] === true);

/** The keys that are held on the current controller: their labels, such as "A", and their actions, such as "Select". */
export function heldKeys(): Set<string> {
  const settings = keySettingsOf(store.getters.getCurrentDevice?.deviceId);
  const names = new Set<string>();
  for (const key of pressedKeys(currentControllerInput())) {
    const action = actionOf(key, settings);
    if (action) names.add(action);
    names.add(labelOf(key, settings));
  }
  return names;
}

/**
 * The direction in which a key moves the focus. Undefined for a diagonal such as "DPad_Up_Right": with it, the
 * controller also reports "DPad_Up" and "DPad_Right".
 */
function directionOf(key: string, { specialKeys }: KeySettings): Direction | undefined {
  const [control = '', direction = '', secondDirection] = key.split('_');
  if (secondDirection || !specialKeys.NavigationKeys.includes(control)) return undefined;
  return directions[direction];
}

const silentControllers = new Set<string>();

/** True while this controller or the current one records a macro: then the pressed keys belong to the macro. */
function arePressesIgnored(settings: KeySettings): boolean {
  if (settings.isRecording) return true;
  const currentDevice = store.getters.getCurrentDevice;
  // If the current controller has fallen silent, the end of its recording may never arrive.
  return isRecordingMacro(currentDevice) && !silentControllers.has(currentDevice!.deviceId);
}

function handlePress(key: string, settings: KeySettings, time: number): void {
  if (arePressesIgnored(settings)) return;
  const direction = directionOf(key, settings);
  if (direction) pressDirection(direction);
  for (const press of eventsOf(key, settings)) pressKey({ ...press, time });
}

/** Releases count even while a macro is recorded, as the key can have been pressed before that. */
function handleRelease(key: string, settings: KeySettings, { isCancelled } = { isCancelled: false }): void {
  const direction = directionOf(key, settings);
  if (direction) releaseDirection(direction);
  for (const release of eventsOf(key, settings)) Bus.emit('onGamepadKeyPressUp', { ...release, isCancelled });
}

/** Controllers also report the D-pad's direction as a digit. Each new digit counts as a key press without a release. */
function handleDpadDigit(digit: string, settings: KeySettings): void {
  if (arePressesIgnored(settings)) return;
  for (const press of eventsOf(`Directional_${digit}`, settings)) pressKey(press);
}

function handleChangedKeys(
  oldState: GamepadState,
  newState: GamepadState,
  settings: KeySettings,
  time: number,
): void {
  for (const key in newState) {
    const value = newState[key];
    if (value === oldState[key]) continue;
    // Keys are true or false, and "Directional" is the D-pad's digit. Sticks and triggers aren't keys.
    if (value === true) handlePress(key, settings, time);
    else if (value === false) handleRelease(key, settings);
    else if (key === 'Directional') handleDpadDigit(newState.Directional!, settings);
  }
}

let emittedInput = neutralInput;

/**
 * Emits the right stick and the triggers if they have changed. `EventBus` reaches all views. On `Bus`, a view can stop
 * an event before other views get it.
 */
function emitRightStickAndTriggers(input: GamepadState): void {
  const previous = emittedInput;
  emittedInput = input;
  const { rs, LeftTrigger, RightTrigger } = input;
  const haveTriggersMoved = LeftTrigger !== previous.LeftTrigger || RightTrigger !== previous.RightTrigger;
  if (!isSame(rs, previous.rs)) EventBus.emit('onGamepadRSMoving', rs);
  if (haveTriggersMoved) Bus.emit('onTriggerChange', { LeftTrigger, RightTrigger });
}

/**
 * Chooses the keys of dual input that operate the program. A remapped key does what it is mapped to, unless it is in
 * `keysUsedAsPrinted`. In the button test, the displayed keys count.
 */
function stateForProgram(
  input: DualGamepadState,
  settings: KeySettings,
  isButtonTest: () => boolean,
): GamepadState {
  if (isButtonTest()) return displayedState(input);
  const state = { ...input.Mapped };
  for (const key of settings.keysUsedAsPrinted) state[key] = input.Original[key];
  return state;
}

const mappedState = (state: AnyGamepadState): GamepadState => (isDualState(state) ? state.Mapped : state);

/** Stores new input of a controller for the views. Keys that were pressed or released also operate the program. */
export function dispatchGamepadState(
  { path: deviceId, oldState, newState, time }: GamepadStateChange,
  isButtonTest: () => boolean,
): void {
  silentControllers.delete(deviceId);
  const settings = keySettingsOf(deviceId);
  const areBothDual = isDualState(oldState) && isDualState(newState);
  if (areBothDual && settings.ignoresDualInput) return;
  updateInput(deviceId, newState);
  emitRightStickAndTriggers(combinedInput());
  const isInBackground = !store.getters.isFocused;
  if (isInBackground) return;

  if (areBothDual) {
    const oldKeys = stateForProgram(oldState, settings, isButtonTest);
    const newKeys = stateForProgram(newState, settings, isButtonTest);
    handleChangedKeys(oldKeys, newKeys, settings, time);
  } else {
    // If only one of the two states is dual, they can only be compared by their mapped keys.
    handleChangedKeys(mappedState(oldState), mappedState(newState), settings, time);
  }
}

/** Releases the keys that were held in a controller's last input. These releases don't click anything. */
function releaseKeys(
  lastInput: AnyGamepadState | undefined,
  settings: KeySettings,
  isButtonTest: () => boolean,
): void {
  const isInBackground = !store.getters.isFocused;
  if (!lastInput || isInBackground) return;
  const state = isDualState(lastInput) ? stateForProgram(lastInput, settings, isButtonTest) : lastInput;
  for (const key of pressedKeys(state)) handleRelease(key, settings, { isCancelled: true });
}

function centreRightStick(input: AnyGamepadState): void {
  const states = isDualState(input) ? [input.Mapped, input.Original] : [input];
  for (const state of states) state.rs = neutralInput.rs;
}

/** Releases the keys of a connected controller that has stopped reporting: their real release may never arrive. */
export function releaseSilentController(deviceId: string, isButtonTest: () => boolean): void {
  silentControllers.add(deviceId);
  const input = getInput(deviceId);
  releaseKeys(input, keySettingsOf(deviceId), isButtonTest);
  // A right stick that stayed tilted would scroll the page endlessly, also against the mouse wheel. Triggers keep their
  // position: one that is still pulled when the reports go on must not count as a new pull.
  if (input) centreRightStick(input);
  emitRightStickAndTriggers(combinedInput());
}

function releaseKeysOfRemovedController(
  deviceId: string,
  settings: KeySettings,
  isButtonTest: () => boolean,
): void {
  silentControllers.delete(deviceId);
  const lastInput = removeInput(deviceId);
  // Without the input of the removed controller, its stick and triggers count as released.
  emitRightStickAndTriggers(combinedInput());
  releaseKeys(lastInput, settings, isButtonTest);
}

/** Releases the held keys of each controller that disconnects. Call once. */
export function watchRemovedControllers(isButtonTest: () => boolean): void {
  watch(keySettingsById, (connected, previouslyConnected) => {
    // Only the previous map still has the settings of a removed controller.
    for (const [deviceId, settings] of previouslyConnected)
      if (!connected.has(deviceId)) releaseKeysOfRemovedController(deviceId, settings, isButtonTest);
  });
}
