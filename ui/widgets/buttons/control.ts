import './control.css';

/** The attributes of a control, for `v-bind`. Mouse, keyboard and controller can only focus an enabled control. */
export const controlAttributes = (isEnabled = true) =>
  isEnabled
    ? { class: 'control focusable', tabindex: 1 }
    : { class: 'control unfocusable', tabindex: -1, 'aria-disabled': true };
