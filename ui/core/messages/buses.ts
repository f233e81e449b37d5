import { getCurrentInstance, onScopeDispose } from 'vue';
import type { OperationResult } from '#common/records/reports.ts';
import type { StickPosition } from '#common/records/gamepad.ts';
import { hearsKeys } from '../layers/open-dialogs.ts';

export type Direction = 'up' | 'down' | 'left' | 'right';

export interface KeyPress {
  /** Its name on the controller, or "Select" or "Cancel", which come before it. */
  key: string;
  /** The device's `uniqueId`; none for keys of the keyboard. */
  deviceId?: string;
  payload?: { originalKey: string };
  /** Released only because its controller has gone: nothing is clicked. */
  isLost?: boolean;
}

/** Each view that resets its part of the profile puts the pending answer here. */
export interface ResetHolder {
  answers: Promise<OperationResult>[];
}

/** What controller and frame tell the views. */
interface ViewEvents {
  onGamepadKeyPressDown: KeyPress;
  onGamepadKeyPressUp: KeyPress;
  onGamepadNavigation: { direction: Direction };
  onGamepadNavigationKeyUp: { direction: Direction };
  /** 0 to 255 */
  onTriggerChange: { LeftTrigger: number; RightTrigger: number };
  /** The profiles have changed: read them again. */
  RequireSync: void;
  ResetPageSetting: ResetHolder;
  /** The number of the tab that is now open. */
  SwitchSubMenu: number;
  ToggleSubMenu: void;
  requestSelectFileToUpdate: void;
  showLogUploadDialog: void;
  showReportRateDialog: { reportRate: number; requireConfirm?: boolean };
}

/** What everybody who listens may hear. */
export interface BroadcastEvents {
  /** A text in the user's language. */
  ShowMsg: string;
  /** Leaves the page, and calls back when the one before it has the focus. */
  GobackWithCheck: (() => void) | undefined;
  GoCalibration: void;
  GoTest: void;
  /** A slot gets a profile from elsewhere. */
  ProfileReplaced: void;
  onGamepadRSMoving: StickPosition;
}

type Handler<Value> = (value: Value) => unknown;
type Value<Events, Name extends keyof Events> = undefined extends Events[Name]
  ? [value?: Events[Name]]
  : [value: Events[Name]];

class Channel<Events extends object> {
  private readonly handlers: { [Name in keyof Events]?: readonly Handler<Events[Name]>[] } = {};

  /** Returns a function that stops listening. */
  on<Name extends keyof Events>(name: Name, handler: Handler<Events[Name]>): () => void {
    this.handlers[name] = [...this.of(name), handler];
    return () => void (this.handlers[name] = without(this.of(name), handler));
  }

  protected of<Name extends keyof Events>(name: Name): readonly Handler<Events[Name]>[] {
    return this.handlers[name] ?? [];
  }
}

function without<Item>(items: readonly Item[], item: Item): Item[] {
  const place = items.indexOf(item);
  return items.filter((_, index) => index !== place);
}

/** The newest listener hears first, and keeps the event from the older ones by returning false. */
class OrderedBus extends Channel<ViewEvents> {
  /** False when a listener kept it. */
  emit<Name extends keyof ViewEvents>(name: Name, ...[value]: Value<ViewEvents, Name>): boolean {
    return this.of(name)
      .toReversed()
      .every((handler) => handler(value as ViewEvents[Name]) !== false);
  }
}

class BroadcastBus extends Channel<BroadcastEvents> {
  emit<Name extends keyof BroadcastEvents>(name: Name, ...[value]: Value<BroadcastEvents, Name>): void {
    for (const handler of this.of(name)) handler(value as BroadcastEvents[Name]);
  }
}

export const Bus = new OrderedBus();
export const EventBus = new BroadcastBus();

/** These are meant for what lies on top. The release of a key ends what its press began, wherever that was. */
const forTopmost: ReadonlySet<keyof ViewEvents> = new Set(['onGamepadKeyPressDown', 'onGamepadNavigation']);

/** For views: listens until the view goes. */
export function onBus<Name extends keyof ViewEvents>(name: Name, handler: Handler<ViewEvents[Name]>): void {
  const view = forTopmost.has(name) && getCurrentInstance();
  onScopeDispose(Bus.on(name, (value) => (!view || hearsKeys(view) ? handler(value) : undefined)));
}

export function onEventBus<Name extends keyof BroadcastEvents>(
  name: Name,
  handler: Handler<BroadcastEvents[Name]>,
): void {
  onScopeDispose(EventBus.on(name, handler));
}
