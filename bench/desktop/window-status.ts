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

const stateEvents = {
  minimized: () => 'minimize',
  maximized: () => 'maximize',
  normal: (before: WindowStatus['state']) => (before === 'minimized' ? 'restore' : 'unmaximize'),
};

const isSeen = ({ isVisible, state }: WindowStatus): boolean => isVisible && state !== 'minimized';

/** Where and how a window stands. Program, user and system all change it here, and its events follow. */
export class WindowTracker {
  readonly #events: EventEmitter;
  #status: WindowStatus;
  /** The bounds and the state that the window goes back to. */
  normalBounds: Rectangle;
  stateBeneath: 'normal' | 'maximized' = 'normal';
  minimum: MinimumSize;

  constructor(events: EventEmitter, bounds: Rectangle, minimum: MinimumSize) {
    this.#events = events;
    this.minimum = minimum;
    this.normalBounds = this.#large(bounds);
    this.#status = { state: 'normal', bounds: this.normalBounds, isVisible: false, isFocused: false };
  }

  get status(): Readonly<WindowStatus> {
    return this.#status;
  }

  change({ state, bounds, isVisible, isFocused }: Partial<WindowStatus>): void {
    const before = this.#status;
    const next = { ...before, isVisible: isVisible ?? before.isVisible };
    // Moving a maximised window without a word on its state ends that state.
    next.state = state ?? (bounds && before.state === 'maximized' ? 'normal' : before.state);
    if (next.state !== 'minimized') this.stateBeneath = next.state;
    if (bounds && next.state !== 'maximized') this.normalBounds = this.#large(bounds);
    if (next.state === 'normal') next.bounds = this.normalBounds;
    if (next.state === 'maximized')
      next.bounds = bounds ?? screen.getDisplayMatching(this.normalBounds).workArea;
    next.isFocused = isSeen(next) && (isFocused ?? (before.isFocused || !isSeen(before)));
    this.#status = next;
    this.#announce(before, next);
  }

  #large({ x, y, width, height }: Rectangle): Rectangle {
    const { minWidth = 0, minHeight = 0 } = this.minimum;
    return { x, y, width: Math.max(width, minWidth), height: Math.max(height, minHeight) };
  }

  #announce(before: WindowStatus, now: WindowStatus): void {
    const { bounds: old } = before;
    const { bounds } = now;
    const events = [
      before.state !== now.state && stateEvents[now.state](before.state),
      before.isVisible !== now.isVisible && (now.isVisible ? 'show' : 'hide'),
      ...(old.width !== bounds.width || old.height !== bounds.height ? ['resize', 'resized'] : []),
      ...(old.x !== bounds.x || old.y !== bounds.y ? ['move', 'moved'] : []),
      before.isFocused !== now.isFocused && (now.isFocused ? 'focus' : 'blur'),
    ];
    for (const name of events) if (name) this.#events.emit(name, new PreventableEvent());
  }
}
