import { Bus, type Direction } from '../messages/buses.ts';
import { commitFormField, isFormField } from '../utils/fields.ts';
import { markGamepadInput } from './input-mode.ts';
import { stepFocus } from './move-focus.ts';
import { pressKey } from './press-guard.ts';

const directions: Readonly<Record<string, Direction>> = {
  ArrowUp: 'up',
  ArrowDown: 'down',
  ArrowLeft: 'left',
  ArrowRight: 'right',
};

const actions: Readonly<Record<string, string>> = { Enter: 'Select', ' ': 'Select', Escape: 'Cancel' };

/** True if a key may move the focus or press a control. A focused form field keeps all keys but Tab and Escape. */
function drivesProgram(event: KeyboardEvent): boolean {
  const isHandledByView = event.defaultPrevented;
  const isShortcut = event.ctrlKey || event.altKey || event.metaKey;
  if (isHandledByView || isShortcut || event.isComposing) return false;
  if (event.key === 'Tab' || event.key === 'Escape') return true;
  const isInField = event.target instanceof Element && isFormField(event.target);
  return !isInField;
}

/** Turns a key into a move of the focus, or into a press of the key "Select" or "Cancel" of a controller. */
function onKeyDown(event: KeyboardEvent): void {
  const { key, shiftKey, repeat } = event;
  const direction = directions[key];
  const action = actions[key];
  const hasEffect = key === 'Tab' || direction || action;
  if (!hasEffect || !drivesProgram(event)) return;
  event.preventDefault();

  // While a form field has the focus, Escape only leaves that field.
  if (key === 'Escape' && commitFormField()) return;
  if (key === 'Tab') {
    // Makes the focus visible. The events of all other keys do that, too.
    markGamepadInput();
    stepFocus(shiftKey ? -1 : 1);
  } else if (direction) {
    Bus.emit('onGamepadNavigation', { direction });
  } else if (action && !repeat) {
    // Unlike a direction, a held action isn't repeated.
    pressKey({ key: action });
  }
}

function onKeyUp(event: KeyboardEvent): void {
  const action = actions[event.key];
  if (action && drivesProgram(event)) Bus.emit('onGamepadKeyPressUp', { key: action });
}

/** The keyboard causes the same events as a controller. A view that needs a key for itself calls `preventDefault()`. */
export function listenToKeyboard(): void {
  window.addEventListener('keydown', onKeyDown);
  window.addEventListener('keyup', onKeyUp);
}
