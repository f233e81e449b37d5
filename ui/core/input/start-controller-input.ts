import { cancelTopmost } from '../layers/open-dialogs.ts';
import { Bus, EventBus } from '../messages/buses.ts';
import { bridge } from '../platform.ts';
import { dispatchGamepadState, dispatchSilence, followLeaving } from './dispatcher.ts';
import { forgetFreshFocus } from './fresh-focus.ts';
import { markGamepadInput, markMouseInput } from './input-mode.ts';
import { listenToKeyboard } from './keyboard.ts';
import { keepFocus } from './lost-focus.ts';
import { moveFocus } from './move-focus.ts';
import { scrollByStick } from './right-stick-scrolling.ts';
import { clickPressed, letGo, pressFocused } from './select-key.ts';

/** Closes what lies on top, or leaves the page. */
export function goBack(): void {
  if (!cancelTopmost()) EventBus.emit('GobackWithCheck', forgetFreshFocus);
}

/** Call once, before the first view is made: views that listen later are asked first. */
export function startControllerInput(isButtonTest: () => boolean): void {
  Bus.on('onGamepadKeyPressDown', ({ key }) => {
    markGamepadInput();
    if (key === 'Select') pressFocused();
    if (key === 'Cancel') goBack();
  });
  Bus.on('onGamepadKeyPressUp', ({ key, isLost }) => {
    if (key === 'Select') (isLost ? letGo : clickPressed)();
  });
  Bus.on('onGamepadNavigation', ({ direction }) => {
    markGamepadInput();
    moveFocus(direction);
  });
  EventBus.on('onGamepadRSMoving', (stick) => scrollByStick(isButtonTest() ? { x: 0, y: 0 } : stick));

  bridge.on('GamepadStateNotice', (change) => dispatchGamepadState(change, isButtonTest));
  bridge.on('GamepadSilentNotice', (path) => dispatchSilence(path, isButtonTest));
  followLeaving(isButtonTest);

  keepFocus();
  listenToKeyboard();
  for (const event of ['mousemove', 'mousedown'])
    window.addEventListener(event, markMouseInput, { capture: true });
}
