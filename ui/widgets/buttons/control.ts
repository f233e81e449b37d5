import './control.css';

/** For the `v-bind` of an element that can be pressed: gives it the looks of a control, and lets it have the focus. */
export const control = (isEnabled = true) =>
  isEnabled
    ? { class: 'control focusable', tabindex: 1 }
    : { class: 'control unfocusable', tabindex: -1, 'aria-disabled': true };
