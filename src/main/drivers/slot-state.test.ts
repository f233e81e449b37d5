import { expect, it } from 'vitest';
import type { ProfileSlot } from '#common/records/profile.ts';
import { initialState, shownSlot, stateAfter, targetSlot, type SlotState } from './slot-state.ts';

/** The slot state together with what it can't know: the real controller, its player, and messages on their way. */
interface World {
  state: SlotState;
  /** The slot that really is active on the controller. */
  active: ProfileSlot;
  /** The slot that the player wants. Undefined after a refusal, when any slot is fine. */
  wanted?: ProfileSlot | undefined;
  /** The slot to which the player returns from the Shift layer. */
  wantedAfterShift?: ProfileSlot | undefined;
  command?: { slot: ProfileSlot; isObeyed?: boolean; isReplaced?: boolean } | undefined;
  /** The slot that the controller's next input report announces. */
  announcement?: ProfileSlot | undefined;
  /** The controller has been asked for its active slot, and hasn't answered yet. */
  isAsked?: boolean;
  /** How many choices and faults may still happen. */
  choices: number;
  faults: number;
}

type Step = [name: string, changes: Partial<World>];

/** Yields all steps that can happen next. The first one needs neither a choice nor a fault, if there is such a step. */
function* nextSteps(world: World, announces: boolean): Generator<Step> {
  const { state, active, command, announcement, isAsked } = world;
  const target = targetSlot(state);
  // An announcement comes in an input report, which arrives before all replies.
  if (announcement)
    return yield [
      'announces',
      { announcement: undefined, state: stateAfter.announcement(state, announcement) },
    ];
  if (command?.isObeyed)
    yield [
      'confirms',
      { command: undefined, state: command.isReplaced ? state : stateAfter.confirmation(state) },
    ];

  const obey = (slot: ProfileSlot): Partial<World> => ({
    command: { ...command, slot, isObeyed: true },
    active: slot,
    announcement: announces && slot !== active ? slot : undefined,
  });
  if (!command && isAsked)
    yield ['answers', { isAsked: false, state: stateAfter.answer(state, active, true) }];
  // If a controller announces its slot, a command to it may have to wait before it's sent.
  if (!command && target)
    yield [
      'is sent',
      {
        ...(announces ? { command: { slot: target } } : obey(target)),
        state: stateAfter.switchRequest(state),
      },
    ];
  if (command && !command.isObeyed) yield ['obeys', obey(command.slot)];

  const [choices, faults] = [world.choices - 1, world.faults - 1];
  if (choices >= 0)
    for (const [name, changes] of playerSteps(world, announces)) yield [name, { ...changes, choices }];
  if (faults >= 0)
    for (const [name, changes] of faultySteps(world, announces)) yield [name, { ...changes, faults }];
}

function* playerSteps({ state, active, wantedAfterShift }: World, announces: boolean): Generator<Step> {
  for (const slot of [1, 2, 3] as const) {
    const choice = { wanted: slot, wantedAfterShift: slot };
    yield [`page ${slot}`, { ...choice, state: stateAfter.choice(state, slot) }];
    // If the player chose the requested slot on the controller, it would look as if the controller had obeyed.
    if (slot === active || slot === state.requestedSlot) continue;
    const news = announces
      ? { announcement: slot }
      : { state: stateAfter.announcement(state), isAsked: true };
    yield [`controller ${slot}`, { ...choice, ...news, active: slot }];
  }
  yield ['page Shift', { wanted: 'Shift', state: stateAfter.choice(state, 'Shift') }];
  if (state.isShiftShown)
    yield ['page back', { wanted: wantedAfterShift, state: stateAfter.shiftClosed(state) }];
  if (announces && ![active, shownSlot(state), state.requestedSlot].includes('Shift')) {
    const whileHeld = stateAfter.announcement(state, 'Shift');
    yield ['Shift key', { state: stateAfter.announcement(whileHeld, active) }];
  }
}

function* faultySteps({ state, command, isAsked }: World, announces: boolean): Generator<Step> {
  const target = targetSlot(state);
  if (command) yield ['does not answer', { command: undefined }];
  else if (target) yield ['ignores', { state: stateAfter.switchRequest(state) }];
  if (!command && isAsked)
    for (const slot of [1, 2, 3, 'Shift'] as const)
      yield [`answers late ${slot}`, { state: stateAfter.answer(state, slot, false) }];

  const canRefuse = target && target === state.requestedSlot && state.activeSlot !== 'Shift';
  if (!canRefuse || (announces && command?.isObeyed)) return;
  const refused = stateAfter.refusal(state);
  const news = announces ? { state: refused } : { state: stateAfter.announcement(refused), isAsked: true };
  yield ['refuses', { ...news, command: undefined, wanted: undefined, wantedAfterShift: undefined }];
}

function apply(world: World, [, changes]: Step): World {
  const next = { ...world, ...changes };
  const { command } = next;
  const isReplaced =
    command && command === world.command && targetSlot(next.state) !== targetSlot(world.state);
  return isReplaced ? { ...next, command: { ...command, isReplaced } } : next;
}

/** Lets everything happen that needs neither a choice nor a fault. That has to end after a few steps. */
function settle(world: World, announces: boolean): World {
  let settling = { ...world, choices: 0, faults: 0 };
  for (let steps = 0; steps < 12; steps++) {
    const [step] = nextSteps(settling, announces);
    if (!step) return settling;
    settling = apply(settling, step);
  }
  throw new Error('It never comes to rest');
}

it.each([
  ['announces its slot', true, 1],
  ['has to be asked for its slot', false, 'Shift'],
] as const)(
  'ends in the slot that the player chose last, in every order of events, if the controller %s',
  (_, announces, active) => {
    const start: World = {
      state: initialState(active),
      active,
      wanted: 1,
      wantedAfterShift: 1,
      choices: 5,
      faults: 2,
    };
    const seen = new Set<string>();
    const worlds: [World, history: string][] = [[start, '']];
    for (const [world, history] of worlds) {
      const { state, active: controller, wanted = controller } = settle(world, announces);
      expect({ history, controller, page: shownSlot(state) }).toEqual({
        history,
        controller: wanted,
        page: wanted,
      });
      for (const step of nextSteps(world, announces)) {
        const next = apply(world, step);
        const key = JSON.stringify(Object.entries(next).sort());
        if (!seen.has(key)) worlds.push([next, `${history} ${step[0]},`]);
        seen.add(key);
      }
    }
  },
);
