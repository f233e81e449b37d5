import { onScopeDispose, watch } from 'vue';
import type { Side } from '#common/records/profile.ts';
import type { StickPosition } from '#common/records/gamepad.ts';
import { rafUpdater } from '../utils/frame-updater.ts';
import { currentControllerInput } from './latest-input.ts';

type Show<Value> = (value: Value) => void;

/** Calls `show` with the current value, and after each change with the newest one, at most once a frame. */
function follow<Value>(read: () => Value, show: Show<Value>): void {
  const { schedule, cancel } = rafUpdater(show);
  watch(read, schedule, { immediate: true, flush: 'sync' });
  onScopeDispose(cancel);
}

const sticks = { Left: 'ls', Right: 'rs' } as const;

/** For views: calls `show` with the position of a stick of the current controller, now and whenever the stick moves. */
export const followStick = (side: () => Side, show: Show<StickPosition>): void =>
  follow(() => currentControllerInput()[sticks[side()]], show);

/** Like `followStick`, but with the stick's position before the player's key mappings. */
export const followRawStick = (side: () => Side, show: Show<StickPosition>): void =>
  follow(() => currentControllerInput(({ Original }) => Original)[sticks[side()]], show);

/** For views: calls `show` with the travel of a trigger, from 0 to 255, now and whenever the trigger moves. */
export const followTrigger = (side: () => Side, show: Show<number>): void =>
  follow(() => currentControllerInput()[`${side()}Trigger`], show);
