import './control.css';

/** For the `v-bind` of whatever can be pressed: its looks, and whether pointer and controller reach it. */
export const control = (isEnabled = true) =>
  isEnabled
    ? { class: 'control focusable', tabindex: 1 }
    : { class: 'control unfocusable', tabindex: -1, 'aria-disabled': true };
