import { cancelTopmost } from '../layers/open-dialogs.ts';
import { Bus, EventBus } from '../messages/buses.ts';
import { bridge } from '../platform.ts';
import { dispatchGamepadState, releaseSilentController, watchRemovedControllers } from './dispatcher.ts';
import { markGamepadInput, markMouseInput } from './input-mode.ts';
import { listenToKeyboard } from './keyboard.ts';
import { watchLostFocus } from './lost-focus.ts';
import { moveFocus } from './move-focus.ts';
import { clearAutomaticFocus } from './press-guard.ts';
import { scrollByStick } from './right-stick-scrolling.ts';
import { cancelPress, clickPressed, pressFocused } from './select-key.ts';

/** Closes the topmost dialog or sub-page. If none is open, leaves the page. */
export function goBack(): void {
  if (!cancelTopmost()) EventBus.emit('GobackWithCheck', clearAutomaticFocus);
}

/**
 * Lets controllers and keyboard drive the program. Call once, before the first view is created: listeners that are
 * added later get each event first, so views can keep events for themselves.
 */
export function startControllerInput(isButtonTest: () => boolean): void {
  Bus.on('onGamepadKeyPressDown', ({ key }) => {
    markGamepadInput();
    if (key === 'Select') pressFocused();
    if (key === 'Cancel') goBack();
  });
  Bus.on('onGamepadKeyPressUp', ({ key, isLost }) => {
    if (key !== 'Select') return;
    if (isLost) cancelPress();
    else clickPressed();
  });
  Bus.on('onGamepadNavigation', ({ direction }) => {
    markGamepadInput();
    moveFocus(direction);
  });
  EventBus.on('onGamepadRSMoving', (stick) => scrollByStick(isButtonTest() ? { x: 0, y: 0 } : stick));

  bridge.on('GamepadStateNotice', (change) => dispatchGamepadState(change, isButtonTest));
  bridge.on('GamepadSilentNotice', (path) => releaseSilentController(path, isButtonTest));
  watchRemovedControllers(isButtonTest);

  watchLostFocus();
  listenToKeyboard();
  for (const event of ['mousemove', 'mousedown'])
    window.addEventListener(event, markMouseInput, { capture: true });
}
