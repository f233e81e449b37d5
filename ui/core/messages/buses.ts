import { getCurrentInstance, onScopeDispose } from 'vue';
import type { OperationResult } from '#common/records/reports.ts';
import type { StickPosition } from '#common/records/gamepad.ts';
import { receivesKeys } from '../layers/open-dialogs.ts';

export type Direction = 'up' | 'down' | 'left' | 'right';

export interface KeyPress {
  /** The key's label on the controller. Keys that select or cancel are first emitted as "Select" or "Cancel". */
  key: string;
  /** The controller's `uniqueId`; undefined for the keyboard. */
  deviceId?: string;
  payload?: { originalKey: string };
  /** Released only because the controller was disconnected or fell silent: nothing may be clicked. */
  isLost?: boolean;
}

/** Travels with `ResetPageSetting`: each view that resets its part of the profile adds its pending result. */
export interface ResetHolder {
  answers: Promise<OperationResult>[];
}

/** Events from the controllers and the frame around the pages. One view can keep them from the others. */
interface ViewEvents {
  onGamepadKeyPressDown: KeyPress;
  onGamepadKeyPressUp: KeyPress;
  onGamepadNavigation: { direction: Direction };
  onGamepadNavigationKeyUp: { direction: Direction };
  /** 0 to 255 */
  onTriggerChange: { LeftTrigger: number; RightTrigger: number };
  /** The profiles have changed, and must be read again. */
  RequireSync: void;
  ResetPageSetting: ResetHolder;
  /** The number of the tab that is now open, counted from 1. */
  SwitchSubMenu: number;
  ToggleSubMenu: void;
  requestSelectFileToUpdate: void;
  showLogUploadDialog: void;
  showReportRateDialog: { reportRate: number; requireConfirm?: boolean };
}

/** Events that always reach all listeners. */
export interface BroadcastEvents {
  /** Shows a message, already translated. */
  ShowMsg: string;
  /** Hides the message if it's still shown. */
  HideMsg: string;
  /** Leaves the page. The function is called when the previous page has the focus. */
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
  private readonly handlers: { [Name in keyof Events]?: readonly Handler<Events[Name]>[] } = {};

  /** Returns a function that stops listening. */
  on<Name extends keyof Events>(name: Name, handler: Handler<Events[Name]>): () => void {
    this.handlers[name] = [...this.handlersOf(name), handler];
    return () => void (this.handlers[name] = without(this.handlersOf(name), handler));
  }

  protected handlersOf<Name extends keyof Events>(name: Name): readonly Handler<Events[Name]>[] {
    return this.handlers[name] ?? [];
  }
}

function without<Item>(items: readonly Item[], item: Item): Item[] {
  const removedIndex = items.indexOf(item);
  return items.filter((_, index) => index !== removedIndex);
}

/** Calls the newest listener first. A listener that returns false keeps the event from the older ones. */
class OrderedBus extends Channel<ViewEvents> {
  /** Returns false if a listener kept the event from others. */
  emit<Name extends keyof ViewEvents>(name: Name, ...[value]: EmitArguments<ViewEvents, Name>): boolean {
    return this.handlersOf(name)
      .toReversed()
      .every((handler) => handler(value as ViewEvents[Name]) !== false);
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

export const Bus = new OrderedBus();
export const EventBus = new BroadcastBus();

/**
 * Events that views don't get while a dialog covers them. They still get the release of a key, which may end what its
 * press began before the dialog opened.
 */
const eventsForTopmost: ReadonlySet<keyof ViewEvents> = new Set([
  'onGamepadKeyPressDown',
  'onGamepadNavigation',
]);

/** For views: listens until the view is unmounted. */
export function onBus<Name extends keyof ViewEvents>(name: Name, handler: Handler<ViewEvents[Name]>): void {
  const view = eventsForTopmost.has(name) && getCurrentInstance();
  onScopeDispose(Bus.on(name, (value) => (!view || receivesKeys(view) ? handler(value) : undefined)));
}

export function onEventBus<Name extends keyof BroadcastEvents>(
  name: Name,
  handler: Handler<BroadcastEvents[Name]>,
): void {
  onScopeDispose(EventBus.on(name, handler));
}
