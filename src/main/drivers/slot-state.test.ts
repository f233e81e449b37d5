import { expect, it } from 'vitest';
import type { ProfileSlot } from '#common/records/profile.ts';
import { after, goalOf, shownIn, standingAt, type SlotState } from './slot-state.ts';

/** One controller, its player, and what is on the way. */
interface World {
  state: SlotState;
  stands: ProfileSlot;
  /** Where its player wants to be, and comes back to from the Shift layer. Unknown after a refusal. */
  wish?: ProfileSlot | undefined;
  home?: ProfileSlot | undefined;
  command?: { slot: ProfileSlot; isObeyed?: boolean; isOld?: boolean } | undefined;
  /** What the input is about to tell. */
  news?: ProfileSlot | undefined;
  /** It has still to say where it stands. */
  isAsked?: boolean;
  /** How many may still come. */
  choices: number;
  faults: number;
}

type Step = [name: string, changes: Partial<World>];

/** All that can happen next. What comes first needs neither a player nor a fault. */
function* nextSteps(world: World, tells: boolean): Generator<Step> {
  const { state, stands, command, news, isAsked } = world;
  const goal = goalOf(state);
  // Nothing is quicker than the input.
  if (news) return yield ['tells', { news: undefined, state: after.move(state, news) }];
  if (command?.isObeyed)
    yield ['answers', { command: undefined, state: command.isOld ? state : after.arrival(state) }];

  const obey = (slot: ProfileSlot): Partial<World> => ({
    command: { ...command, slot, isObeyed: true },
    stands: slot,
    news: tells && slot !== stands ? slot : undefined,
  });
  if (!command && isAsked) yield ['says', { isAsked: false, state: after.answer(state, stands, true) }];
  // Where the input tells, a command can have to wait before it leaves.
  if (!command && goal)
    yield ['is sent', { ...(tells ? { command: { slot: goal } } : obey(goal)), state: after.sending(state) }];
  if (command && !command.isObeyed) yield ['obeys', obey(command.slot)];

  const [choices, faults] = [world.choices - 1, world.faults - 1];
  if (choices >= 0)
    for (const [name, changes] of playerSteps(world, tells)) yield [name, { ...changes, choices }];
  if (faults >= 0)
    for (const [name, changes] of faultySteps(world, tells)) yield [name, { ...changes, faults }];
}

function* playerSteps({ state, stands, home }: World, tells: boolean): Generator<Step> {
  for (const slot of [1, 2, 3] as const) {
    const chosen = { wish: slot, home: slot };
    yield [`page ${slot}`, { ...chosen, state: after.choice(state, slot) }];
    // What it is just being sent to would look the same.
    if (slot === stands || slot === state.sent) continue;
    const told = tells ? { news: slot } : { state: after.move(state), isAsked: true };
    yield [`controller ${slot}`, { ...chosen, ...told, stands: slot }];
  }
  yield ['page Shift', { wish: 'Shift', state: after.choice(state, 'Shift') }];
  if (state.isInShift) yield ['page back', { wish: home, state: after.wayBack(state) }];
  if (tells && ![stands, shownIn(state), state.sent].includes('Shift'))
    yield ['Shift key', { state: after.move(after.move(state, 'Shift'), stands) }];
}

function* faultySteps({ state, command, isAsked }: World, tells: boolean): Generator<Step> {
  const goal = goalOf(state);
  if (command) yield ['does not answer', { command: undefined }];
  else if (goal) yield ['ignores', { state: after.sending(state) }];
  if (!command && isAsked)
    for (const slot of [1, 2, 3, 'Shift'] as const)
      yield [`says late ${slot}`, { state: after.answer(state, slot, false) }];
  if (!goal || goal !== state.sent || state.at === 'Shift' || (tells && command?.isObeyed)) return;
  const refused = after.refusal(state);
  const told = tells ? { state: refused } : { state: after.move(refused), isAsked: true };
  yield ['refuses', { ...told, command: undefined, wish: undefined, home: undefined }];
}

function apply(world: World, [, changes]: Step): World {
  const next = { ...world, ...changes };
  const { command } = next;
  // It has been replaced by a newer one.
  const isOld = command && command === world.command && goalOf(next.state) !== goalOf(world.state);
  return isOld ? { ...next, command: { ...command, isOld } } : next;
}

/** Left alone, it comes to rest in a few steps. */
function settled(world: World, tells: boolean): World {
  let rest = { ...world, choices: 0, faults: 0 };
  for (let steps = 0; steps < 12; steps++) {
    const [step] = nextSteps(rest, tells);
    if (!step) return rest;
    rest = apply(rest, step);
  }
  throw new Error('It never comes to rest');
}

it.each([
  ['tells by itself where it stands', true, 1],
  ['has to be asked for that', false, 'Shift'],
] as const)('stands where its player went last, in every order of events, if it %s', (_, tells, stands) => {
  const start: World = { state: standingAt(stands), stands, wish: 1, home: 1, choices: 5, faults: 2 };
  const seen = new Set<string>();
  const worlds: [World, way: string][] = [[start, '']];
  for (const [world, way] of worlds) {
    const { state, stands: controller, wish = controller } = settled(world, tells);
    expect({ way, controller, page: shownIn(state) }).toEqual({ way, controller: wish, page: wish });
    for (const step of nextSteps(world, tells)) {
      const next = apply(world, step);
      const key = JSON.stringify(Object.entries(next).sort());
      if (!seen.has(key)) worlds.push([next, `${way} ${step[0]},`]);
      seen.add(key);
    }
  }
});
