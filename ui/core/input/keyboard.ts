import { Bus, type Direction } from '../messages/buses.ts';
import { commitField, isField } from '../utils/fields.ts';
import { markGamepadInput } from './input-mode.ts';
import { stepFocus } from './move-focus.ts';
import { pressKey } from './press-guard.ts';

const directions: Readonly<Record<string, Direction>> = {
  ArrowUp: 'up',
  ArrowDown: 'down',
  ArrowLeft: 'left',
  ArrowRight: 'right',
};

/** The commands that these keys give, as the controller's keys do. */
const commands: Readonly<Record<string, string>> = { Enter: 'Select', ' ': 'Select', Escape: 'Cancel' };

/** Whether a key may drive the program. Focused fields keep all keys but Tab and Escape for themselves. */
const drivesProgram = ({
  key,
  target,
  defaultPrevented,
  isComposing,
  ctrlKey,
  altKey,
  metaKey,
}: KeyboardEvent): boolean =>
  !(defaultPrevented || isComposing || ctrlKey || altKey || metaKey) &&
  (key === 'Tab' || key === 'Escape' || !(target instanceof Element && isField(target)));

function onKeyDown(event: KeyboardEvent): void {
  const { key, shiftKey, repeat } = event;
  const direction = directions[key];
  const command = commands[key];
  const hasMeaning = key === 'Tab' || direction || command;
  if (!hasMeaning || !drivesProgram(event)) return;
  event.preventDefault();

  // In a field, Escape only leaves the field.
  if (key === 'Escape' && commitField()) return;
  if (key === 'Tab') {
    markGamepadInput();
    stepFocus(shiftKey ? -1 : 1);
  } else if (direction) Bus.emit('onGamepadNavigation', { direction });
  else if (command && !repeat) pressKey({ key: command });
}

function onKeyUp(event: KeyboardEvent): void {
  const command = commands[event.key];
  if (command && drivesProgram(event)) Bus.emit('onGamepadKeyPressUp', { key: command });
}

/**
 * Emits keyboard input as controller events. A view that needs a key for itself calls `preventDefault()` on its event.
 */
export function listenToKeyboard(): void {
  window.addEventListener('keydown', onKeyDown);
  window.addEventListener('keyup', onKeyUp);
}
