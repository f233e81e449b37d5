import type { EventEmitter } from 'node:events';
import type { Rectangle } from 'electron';
import { PreventableEvent } from './preventable-event.ts';
import { screen } from './screen.ts';

/** The status of the program's window, as the control port returns it. */
export interface WindowStatus {
  state: 'normal' | 'maximized' | 'minimized';
  bounds: Rectangle;
  isVisible: boolean;
  isFocused: boolean;
}

interface MinimumSize {
  minWidth?: number;
  minHeight?: number;
}

/** Returns the name of the event that Electron emits when the state of a window changes. */
function stateEvent(before: WindowStatus, after: WindowStatus): string {
  if (after.state === 'minimized') return 'minimize';
  if (after.state === 'maximized') return 'maximize';
  return before.state === 'minimized' ? 'restore' : 'unmaximize';
}

/** Only a window on the screen can have the focus. */
const isOnScreen = ({ isVisible, state }: WindowStatus): boolean => isVisible && state !== 'minimized';

/** All changes of a window by the program, the user and the system go through here. Emits Electron's events. */
export class WindowStatusTracker {
  readonly #window: EventEmitter;
  #status: WindowStatus;
  /** The bounds of the window when it's neither maximised nor minimised. */
  normalBounds: Rectangle;
  restoredState: 'normal' | 'maximized' = 'normal';
  minimum: MinimumSize;

  constructor(window: EventEmitter, bounds: Rectangle, minimum: MinimumSize) {
    this.#window = window;
    this.minimum = minimum;
    this.normalBounds = this.#atLeastMinimum(bounds);
    this.#status = { state: 'normal', bounds: this.normalBounds, isVisible: false, isFocused: false };
  }

  get status(): Readonly<WindowStatus> {
    return this.#status;
  }

  /** Changes the window, and emits an event for each part of its status that is different afterwards. */
  change(change: Partial<WindowStatus>): void {
    const before = this.#status;
    const { bounds, isVisible = before.isVisible } = change;
    // Moving or resizing a maximised window makes it a normal one.
    const defaultState = bounds && before.state === 'maximized' ? 'normal' : before.state;
    const { state = defaultState } = change;
    if (state !== 'minimized') this.restoredState = state;
    if (bounds && state !== 'maximized') this.normalBounds = this.#atLeastMinimum(bounds);

    const after: WindowStatus = { state, bounds: this.#boundsIn(state, bounds), isVisible, isFocused: false };
    // By default, a window gets the focus when it appears on the screen.
    if (isOnScreen(after)) after.isFocused = change.isFocused ?? (before.isFocused || !isOnScreen(before));
    this.#status = after;
    this.#emitChanges(before, after);
  }

  /** Returns the bounds of the window in this state. If it's maximised, `newBounds` are those that the system chose. */
  #boundsIn(state: WindowStatus['state'], newBounds: Rectangle | undefined): Rectangle {
    if (state === 'normal') return this.normalBounds;
    // A minimised window keeps its bounds, also if it was moved. It gets the new ones when it's restored.
    if (state === 'minimized') return this.#status.bounds;
    return newBounds ?? screen.getDisplayMatching(this.normalBounds).workArea;
  }

  /** Enlarges bounds that are smaller than the program allows. */
  #atLeastMinimum({ x, y, width, height }: Rectangle): Rectangle {
    const { minWidth = 0, minHeight = 0 } = this.minimum;
    return { x, y, width: Math.max(width, minWidth), height: Math.max(height, minHeight) };
  }

  /** Emits events for all differences, in the same order as Electron. */
  #emitChanges(before: WindowStatus, after: WindowStatus): void {
    const [oldBounds, newBounds] = [before.bounds, after.bounds];
    const isResized = oldBounds.width !== newBounds.width || oldBounds.height !== newBounds.height;
    const isMoved = oldBounds.x !== newBounds.x || oldBounds.y !== newBounds.y;
    const eventNames: string[] = [];
    if (before.state !== after.state) eventNames.push(stateEvent(before, after));
    if (before.isVisible !== after.isVisible) eventNames.push(after.isVisible ? 'show' : 'hide');
    if (isResized) eventNames.push('resize', 'resized');
    if (isMoved) eventNames.push('move', 'moved');
    if (before.isFocused !== after.isFocused) eventNames.push(after.isFocused ? 'focus' : 'blur');
    for (const name of eventNames) this.#window.emit(name, new PreventableEvent());
  }
}
