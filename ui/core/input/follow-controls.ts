import { onScopeDispose, watch } from 'vue';
import type { Side } from '#common/records/profile.ts';
import type { StickPosition } from '#common/records/gamepad.ts';
import { rafUpdater } from '../utils/frame-updater.ts';
import { latestInput } from './latest-input.ts';

type Show<Value> = (value: Value) => void;

/** Calls `show` with the current value, and with the newest one after each change, at most once a frame. */
function follow<Value>(read: () => Value, show: Show<Value>): void {
  const { schedule, cancel } = rafUpdater(show);
  watch(read, schedule, { immediate: true, flush: 'sync' });
  onScopeDispose(cancel);
}

const sticks = { Left: 'ls', Right: 'rs' } as const;

/** For views: shows the position of a stick of the current controller. */
export const followStick = (side: () => Side, show: Show<StickPosition>): void =>
  follow(() => latestInput()[sticks[side()]], show);

/** Like `followStick`, but with the position before the controller's own remapping. */
export const followRawStick = (side: () => Side, show: Show<StickPosition>): void =>
  follow(() => latestInput(({ Original }) => Original)[sticks[side()]], show);

/** For views: shows how far a trigger of the current controller is pulled, from 0 to 255. */
export const followTrigger = (side: () => Side, show: Show<number>): void =>
  follow(() => latestInput()[`${side()}Trigger`], show);
