import { expect, it } from 'vitest';
import {
  advance,
  ageUpdates,
  finishRunning,
  isFinished,
  isRequested,
  markReconnected,
  mayConnectLate,
  mayRestart,
  requestUpdate,
  shownStage,
  startUpdatesOfKind,
  type Update,
} from './update-steps.ts';

interface Controller {
  /** Each edition needs a package of its own. As drives, all editions look the same. */
  edition: string;
  /** The device id that the controller has while it is connected. */
  deviceId: string;
  /** The controller is flashed without becoming a drive. */
  staysConnected?: boolean;
  /** Undefined while it is connected as a controller. */
  at?: 'drive' | 'out';
  isToldToRestart?: boolean;
  isRunning?: boolean;
  hasFirmware?: boolean;
}
interface World {
  updates: Update[];
  /** The edition whose package the next drive gets. */
  note?: string;
  controllers: Controller[];
}

const driveKind = { productName: 'DRIVE', versionId: '' };

/** What can happen next to one of the controllers, with what the program does then. Impossible events are false. */
function eventsFor(world: World, controller: Controller): Record<string, false | (() => unknown)> {
  const { updates, controllers } = world;
  const { edition, deviceId, at, staysConnected, isToldToRestart, isRunning } = controller;
  const identity = String(controllers.indexOf(controller));
  const ownUpdate = at ? undefined : updates.find((update) => update.deviceId === deviceId);
  const isNoneRunning = !updates.some(({ stage }) => stage === 'running');
  const isIdTaken = controllers.some(
    (other) => other !== controller && !other.at && other.deviceId === deviceId,
  );
  const start = (): void => {
    controller.isRunning = true;
    if (staysConnected) advance(ownUpdate!, 'started');
    else startUpdatesOfKind(updates, driveKind);
  };
  const finish = (hasFirmware: boolean): void => {
    Object.assign(controller, { isRunning: false, hasFirmware });
    if (hasFirmware && at) Object.assign(controller, { at: 'out', isToldToRestart: false });
    finishRunning(updates, hasFirmware);
  };
  const restart = (): void => {
    const replacesNotedPackage = world.note !== edition;
    if (!mayRestart(updates, ownUpdate!, driveKind, { replacesNotedPackage }))
      return void advance(ownUpdate!, 'refused');
    world.note = edition;
    controller.isToldToRestart = true;
    advance(Object.assign(ownUpdate!, { identity, driveKind }), 'restartRequested');
  };
  const queue = (): unknown => advance(ownUpdate!, 'queued');
  return {
    'is asked for': !at && (() => Object.assign(requestUpdate(updates, deviceId) ?? {}, { identity })),
    'is sent off': !!ownUpdate && isRequested(ownUpdate) && (staysConnected ? queue : restart),
    leaves: !at && (() => [(controller.at = 'out'), ownUpdate && advance(ownUpdate, 'disconnected')]),
    'is back':
      at === 'out' &&
      !isIdTaken &&
      (() => {
        Object.assign(controller, { at: undefined, isToldToRestart: false });
        markReconnected(updates, identity, deviceId, !!controller.hasFirmware);
      }),
    'becomes a drive': at === 'out' && !!isToldToRestart && (() => (controller.at = 'drive')),
    begins: isNoneRunning && (at === 'drive' || ownUpdate?.stage === 'queued') && start,
    fails: !!isRunning && (() => finish(false)),
    succeeds: !!isRunning && (() => finish(true)),
    'is pulled out': at === 'drive' && !isRunning && (() => (controller.at = 'out')),
  };
}

const isAnyDrive = ({ controllers }: World): boolean => controllers.some(({ at }) => at === 'drive');

/** Lets one update time out. A controller that may connect late then counts as away for too long to become a drive. */
function timeOut(world: World, update: Update): void {
  const { stage } = update;
  const wasLate = mayConnectLate(update);
  for (const other of world.updates)
    other.age = other === update || (wasLate && mayConnectLate(other)) ? Infinity : 0;
  ageUpdates(world.updates, isAnyDrive(world));
  for (const other of world.updates) other.age = 0;
  if (wasLate && update.stage !== stage)
    for (const controller of world.controllers) controller.isToldToRestart = false;
}

/** No controller counts as done without its firmware, and none gets that of another edition. Drops ended updates. */
function check(world: World): void {
  for (const { stage, identity } of world.updates)
    if (stage === 'done' && identity)
      expect(world.controllers[Number(identity)]).toHaveProperty('hasFirmware', true);
  for (const { at, isRunning, edition } of world.controllers)
    if (at === 'drive' && isRunning) expect(world.note).toBe(edition);
  world.updates = world.updates.filter((update) => !isFinished(update));
}

/** Without any further event, all updates come to an end, so that the next one can begin. */
function checkEnd(world: World): void {
  if (world.updates.some(({ stage }) => stage === 'running')) finishRunning(world.updates, false);
  for (let rounds = 0; rounds < 3; rounds++) for (const update of [...world.updates]) timeOut(world, update);
  const unfinished = world.updates.filter((update) => !isFinished(update));
  // Only with a drive that may be tried again, a failed update can stay.
  const hanging = unfinished.filter(
    (update) => !isAnyDrive(world) || shownStage(world.updates, update) !== 'failed',
  );
  expect(hanging).toEqual([]);
}

it.each<[string, Controller[]]>([
  [
    'of one edition',
    [
      { edition: 'I', deviceId: 'A' },
      { edition: 'I', deviceId: 'B' },
    ],
  ],
  [
    'of two editions',
    [
      { edition: 'I', deviceId: 'A' },
      { edition: 'II', deviceId: 'B' },
    ],
  ],
  [
    'at one place',
    [
      { edition: 'I', deviceId: 'A' },
      { edition: 'II', deviceId: 'A', at: 'out' },
    ],
  ],
  [
    'of two kinds',
    [
      { edition: 'I', deviceId: 'A' },
      { edition: 'II', deviceId: 'B', staysConnected: true },
    ],
  ],
])('leads two controllers %s to an end, whatever happens in whatever order', (_, controllers) => {
  const knownWorlds = new Set<string>();
  /** Every world that has been reached, with the events that led there. Grows during the loop. */
  const reached: [World, string[]][] = [[{ updates: [], controllers }, []]];
  for (const [world, history] of reached) {
    const events = world.controllers.flatMap((controller, index) =>
      Object.entries(eventsFor(world, controller))
        .filter(([, happens]) => happens)
        .map(([name]) => [index, name] as const),
    );
    const timeouts = world.updates.map((_, index) => [index, 'has no time left'] as const);
    for (const [index, name] of [...events, ...timeouts]) {
      const next = structuredClone(world);
      const steps = [...history, `${index} ${name}`];
      const controller = next.controllers[index];
      const event = controller && eventsFor(next, controller)[name];
      try {
        if (event) event();
        else timeOut(next, next.updates[index]!);
        check(next);
        checkEnd(structuredClone(next));
      } catch (cause) {
        throw new Error(steps.join(', '), { cause });
      }
      const key = JSON.stringify(next, (name, value) => (name === 'age' ? undefined : value));
      if (!knownWorlds.has(key)) reached.push([next, steps]);
      knownWorlds.add(key);
    }
  }
});

it('lets no update of a late controller time out before the last one of its drive kind', () => {
  const updates = [299, 298].map((age): Update => ({ stage: 'missed', age, driveKind }));
  const stages = [1, 2].map(() => {
    ageUpdates(updates, false);
    return updates.map(({ stage }) => stage);
  });
  expect(stages).toEqual([
    ['missed', 'missed'],
    ['failed', 'failed'],
  ]);
});
