/** What a listener gets that may stop what is about to happen. */
export class PreventableEvent {
  defaultPrevented = false;
  readonly preventDefault = (): void => void (this.defaultPrevented = true);
}
