import type { EventEmitter } from 'node:events';
import type { Rectangle } from 'electron';
import { PreventableEvent } from './preventable-event.ts';
import { screen } from './screen.ts';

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

/** Electron's event for the change to each state. */
const stateEvents = {
  minimized: () => 'minimize',
  maximized: () => 'maximize',
  normal: (stateBefore: WindowStatus['state']) => (stateBefore === 'minimized' ? 'restore' : 'unmaximize'),
};

const isOnScreen = ({ isVisible, state }: WindowStatus): boolean => isVisible && state !== 'minimized';

/**
 * Tracks the bounds and the state of a window. All changes go through here, whether the program, the user or the system
 * makes them, and emit Electron's events.
 */
export class WindowTracker {
  readonly #events: EventEmitter;
  #status: WindowStatus;
  /** The bounds of the window when it is neither maximised nor minimised. */
  normalBounds: Rectangle;
  /** The state that a minimised window returns to. */
  restoredState: 'normal' | 'maximized' = 'normal';
  minimum: MinimumSize;

  constructor(events: EventEmitter, bounds: Rectangle, minimum: MinimumSize) {
    this.#events = events;
    this.minimum = minimum;
    this.normalBounds = this.#atLeastMinimum(bounds);
    this.#status = { state: 'normal', bounds: this.normalBounds, isVisible: false, isFocused: false };
  }

  get status(): Readonly<WindowStatus> {
    return this.#status;
  }

  change({ state, bounds, isVisible, isFocused }: Partial<WindowStatus>): void {
    const before = this.#status;
    const after = { ...before, isVisible: isVisible ?? before.isVisible };
    // A maximised window that is moved or resized becomes a normal one.
    after.state = state ?? (bounds && before.state === 'maximized' ? 'normal' : before.state);
    if (after.state !== 'minimized') this.restoredState = after.state;
    if (bounds && after.state !== 'maximized') this.normalBounds = this.#atLeastMinimum(bounds);
    if (after.state === 'normal') after.bounds = this.normalBounds;
    if (after.state === 'maximized')
      after.bounds = bounds ?? screen.getDisplayMatching(this.normalBounds).workArea;
    after.isFocused = isOnScreen(after) && (isFocused ?? (before.isFocused || !isOnScreen(before)));
    this.#status = after;
    this.#emitChanges(before, after);
  }

  #atLeastMinimum({ x, y, width, height }: Rectangle): Rectangle {
    const { minWidth = 0, minHeight = 0 } = this.minimum;
    return { x, y, width: Math.max(width, minWidth), height: Math.max(height, minHeight) };
  }

  #emitChanges(before: WindowStatus, after: WindowStatus): void {
    const { bounds: oldBounds } = before;
    const { bounds } = after;
    const events = [
      before.state !== after.state && stateEvents[after.state](before.state),
      before.isVisible !== after.isVisible && (after.isVisible ? 'show' : 'hide'),
      ...(oldBounds.width !== bounds.width || oldBounds.height !== bounds.height
        ? ['resize', 'resized']
        : []),
      ...(oldBounds.x !== bounds.x || oldBounds.y !== bounds.y ? ['move', 'moved'] : []),
      before.isFocused !== after.isFocused && (after.isFocused ? 'focus' : 'blur'),
    ];
    for (const name of events) if (name) this.#events.emit(name, new PreventableEvent());
  }
}
