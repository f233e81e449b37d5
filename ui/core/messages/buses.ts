import { getCurrentInstance, onScopeDispose } from 'vue';
import type { OperationResult } from '#common/records/reports.ts';
import type { StickPosition } from '#common/records/gamepad.ts';
import { receivesKeys } from '../layers/open-dialogs.ts';

export type Direction = 'up' | 'down' | 'left' | 'right';

/** The press or the release of a key. */
export interface KeyPress {
  /** The key's label, such as "A". Keys that select or go back cause another event before: "Select" or "Cancel". */
  key: string;
  /** The controller's `uniqueId`; undefined for the keyboard and the mouse. */
  deviceId?: string;
  /** When the main side passed on the press, in ms. Only set for presses of a controller's keys. */
  time?: number;
  /**
   * `originalKey` is the name that the key has in the controller's input, such as "CRO". For the events "Select" and
   * "Cancel", it is "Select" or "Cancel", like `key`.
   */
  payload?: { originalKey: string };
  /** Released by the program, as the controller was disconnected or fell silent. Such a release must not click. */
  isCancelled?: boolean;
}

export interface PageReset {
  /** Listeners add the results of the requests with which they reset their parts of the page. */
  pendingResults: Promise<OperationResult>[];
}

interface ViewEvents {
  onGamepadKeyPressDown: KeyPress;
  onGamepadKeyPressUp: KeyPress;
  onGamepadNavigation: { direction: Direction };
  onGamepadNavigationKeyUp: { direction: Direction };
  /** How far the triggers are pulled, from 0 to 255. */
  onTriggerChange: { LeftTrigger: number; RightTrigger: number };
  /** A profile has changed in the store. Views that have copied something from it must do so again. */
  RequireSync: void;
  ResetPageSetting: PageReset;
  /** The number of the tab that is now open, counted from 1. */
  SwitchSubMenu: number;
  /** Opens the next tab of the page. */
  ToggleSubMenu: void;
  requestSelectFileToUpdate: void;
  showLogUploadDialog: void;
  showReportRateDialog: { reportRate: number; requireConfirm?: boolean };
}

export interface BroadcastEvents {
  /** Shows a message to the player. The text must be translated already. */
  ShowMsg: string;
  /** Hides the message with this text, if it is still shown. */
  HideMsg: string;
  /** Leaves the open page. The function is called when the previous page has the focus. */
  GobackWithCheck: (() => void) | undefined;
  GoCalibration: void;
  GoTest: void;
  /** A slot is about to get another profile, pasted or copied from another slot. */
  ProfileReplaced: void;
  onGamepadRSMoving: StickPosition;
}

type Handler<Value> = (value: Value) => unknown;
type EmitArguments<Events, Name extends keyof Events> = undefined extends Events[Name]
  ? [value?: Events[Name]]
  : [value: Events[Name]];

class Channel<Events extends object> {
  /** The handlers of each event, the oldest first. `emit` may be going through a list, so lists are only replaced. */
  private readonly handlers: { [Name in keyof Events]?: readonly Handler<Events[Name]>[] } = {};

  /** Returns a function that removes the handler. */
  on<Name extends keyof Events>(name: Name, handler: Handler<Events[Name]>): () => void {
    this.handlers[name] = [...this.handlersOf(name), handler];
    return () => {
      this.handlers[name] = without(this.handlersOf(name), handler);
    };
  }

  protected handlersOf<Name extends keyof Events>(name: Name): readonly Handler<Events[Name]>[] {
    return this.handlers[name] ?? [];
  }
}

/** Returns the list without the item. If the list has it several times, only the first is removed. */
function without<Item>(items: readonly Item[], item: Item): Item[] {
  const removedIndex = items.indexOf(item);
  return items.filter((_, index) => index !== removedIndex);
}

/** Calls the newest handler first. A handler that returns false keeps the event from all older ones. */
class OrderedBus extends Channel<ViewEvents> {
  /** Returns false if a handler kept the event from the others. */
  emit<Name extends keyof ViewEvents>(name: Name, ...[value]: EmitArguments<ViewEvents, Name>): boolean {
    const newestFirst = this.handlersOf(name).toReversed();
    for (const handler of newestFirst) if (handler(value as ViewEvents[Name]) === false) return false;
    return true;
  }
}

class BroadcastBus extends Channel<BroadcastEvents> {
  emit<Name extends keyof BroadcastEvents>(
    name: Name,
    ...[value]: EmitArguments<BroadcastEvents, Name>
  ): void {
    for (const handler of this.handlersOf(name)) handler(value as BroadcastEvents[Name]);
  }
}

/** For events that one view can keep from the others, such as key presses. */
export const Bus = new OrderedBus();
/** For events that always reach all listeners, such as messages to the player. */
export const EventBus = new BroadcastBus();

/** Views don't get these while a dialog covers them. They still get releases, which can end an earlier press. */
const eventsForTopmost: ReadonlySet<keyof ViewEvents> = new Set([
  'onGamepadKeyPressDown',
  'onGamepadNavigation',
]);

/**
 * For views: handles an event until the view is unmounted. Key presses are ignored while a dialog covers the view. The
 * handler can return false to keep the event from handlers that were added earlier.
 */
export function onBus<Name extends keyof ViewEvents>(name: Name, handler: Handler<ViewEvents[Name]>): void {
  const view = getCurrentInstance();
  const isOnlyForTopmost = eventsForTopmost.has(name);
  const stopListening = Bus.on(name, (value) => {
    const mustIgnore = isOnlyForTopmost && view && !receivesKeys(view);
    return mustIgnore ? undefined : handler(value);
  });
  onScopeDispose(stopListening);
}

/** For views: handles an event until the view is unmounted. */
export function onEventBus<Name extends keyof BroadcastEvents>(
  name: Name,
  handler: Handler<BroadcastEvents[Name]>,
): void {
  onScopeDispose(EventBus.on(name, handler));
}
