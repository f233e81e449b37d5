import { Bus, type Direction } from '../messages/buses.ts';
import { isField, leaveField } from '../utils/fields.ts';
import { pressKey } from './fresh-focus.ts';
import { markGamepadInput } from './input-mode.ts';
import { stepFocus } from './move-focus.ts';

const directions: Readonly<Record<string, Direction>> = {
  ArrowUp: 'up',
  ArrowDown: 'down',
  ArrowLeft: 'left',
  ArrowRight: 'right',
};

/** The keys of the controller that these stand for. */
const controllerKeys: Readonly<Record<string, string>> = { Enter: 'Select', ' ': 'Select', Escape: 'Cancel' };

const isOurs = ({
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
  if (!isOurs(event)) return;
  const direction = directions[event.key];
  const key = controllerKeys[event.key];
  // It leaves only the field.
  if (event.key === 'Escape' && leaveField()) return event.preventDefault();
  if (event.key === 'Tab') {
    markGamepadInput();
    stepFocus(event.shiftKey ? -1 : 1);
  } else if (direction) Bus.emit('onGamepadNavigation', { direction });
  else if (!key) return;
  else if (!event.repeat) pressKey({ key });
  event.preventDefault();
}

function onKeyUp(event: KeyboardEvent): void {
  const key = controllerKeys[event.key];
  if (key && isOurs(event)) Bus.emit('onGamepadKeyPressUp', { key });
}

/** The keyboard reaches the views as a controller does. A view that needs a key itself prevents its default. */
export function listenToKeyboard(): void {
  window.addEventListener('keydown', onKeyDown);
  window.addEventListener('keyup', onKeyUp);
}
