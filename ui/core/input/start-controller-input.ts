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
 * Makes controllers and the keyboard operate the program. Call once, before the first view exists: `Bus` calls the
 * newest listener first, so each view can keep an event from these listeners.
 */
export function startControllerInput(isButtonTest: () => boolean): void {
  Bus.on('onGamepadKeyPressDown', ({ key }) => {
    markGamepadInput();
    if (key === 'Select') pressFocused();
    if (key === 'Cancel') goBack();
  });
  Bus.on('onGamepadKeyPressUp', ({ key, isCancelled }) => {
    if (key !== 'Select') return;
    if (isCancelled) cancelPress();
    else clickPressed();
  });
  Bus.on('onGamepadNavigation', ({ direction }) => {
    markGamepadInput();
    moveFocus(direction);
  });
  // In the button test, the right stick must not scroll. A centred stick also ends scrolling that has begun before.
  EventBus.on('onGamepadRSMoving', (stick) => scrollByStick(isButtonTest() ? { x: 0, y: 0 } : stick));

  bridge.on('GamepadStateNotice', (change) => dispatchGamepadState(change, isButtonTest));
  bridge.on('GamepadSilentNotice', (deviceId) => releaseSilentController(deviceId, isButtonTest));
  watchRemovedControllers(isButtonTest);

  watchLostFocus();
  listenToKeyboard();
  for (const event of ['mousemove', 'mousedown'])
    window.addEventListener(event, markMouseInput, { capture: true });
}
