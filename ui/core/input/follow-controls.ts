import { onScopeDispose, watch } from 'vue';
import type { GamepadState, StickPosition } from '#common/records/gamepad.ts';
import { Bus, EventBus } from '../messages/buses.ts';
import { store } from '../store/store.ts';
import { rafUpdater } from '../utils/frame-updater.ts';
import { latestInput } from './latest-input.ts';

type Side = 'Left' | 'Right';
type Show<Value> = (value: Value) => void;

/** Shows what holds now at once, and again with each new source. */
function follow<Value>(
  side: () => Side,
  show: Show<Value>,
  latest: (side: Side) => Value,
  listen: (side: Side, show: Show<Value>) => () => void,
): void {
  const { schedule, cancel } = rafUpdater(show);
  watch(
    [side, () => store.getters.ButtonTestRawKeyMode] as const,
    ([name], _, onCleanup) => {
      schedule(latest(name));
      onCleanup(listen(name, schedule));
    },
    { immediate: true },
  );
  onScopeDispose(cancel);
}

const sticks = { Left: 'ls', Right: 'rs' } as const;

/** For views: shows where a stick is, once a frame. */
export const followStick = (side: () => Side, show: Show<StickPosition>): void =>
  follow(
    side,
    show,
    (name) => latestInput()[sticks[name]],
    (name, hear) => EventBus.on(name === 'Left' ? 'onGamepadLSMoving' : 'onGamepadRSMoving', hear),
  );

/** The same, before the controller's own remapping. */
export const followRawStick = (side: () => Side, show: Show<StickPosition>): void =>
  follow(
    side,
    show,
    (name) => latestInput(({ Original }) => Original)[sticks[name]],
    (name, hear) => EventBus.on(name === 'Left' ? 'onGamepadRawLSMoving' : 'onGamepadRawRSMoving', hear),
  );

const travelOf = (side: Side, input: Pick<GamepadState, `${Side}Trigger`>): number => input[`${side}Trigger`];

/** For views: shows how far a trigger is pulled, from 0 to 255, once a frame. */
export const followTrigger = (side: () => Side, show: Show<number>): void =>
  follow(
    side,
    show,
    (name) => travelOf(name, latestInput()),
    (name, hear) => Bus.on('onTriggerChange', (input) => hear(travelOf(name, input))),
  );
