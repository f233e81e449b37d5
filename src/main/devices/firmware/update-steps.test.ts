import { expect, it } from 'vitest';
import {
  ask,
  beginDrive,
  comeBack,
  end,
  isAsked,
  isLate,
  isOver,
  mayLeave,
  passSecond,
  shownStage,
  take,
  type Update,
} from './update-steps.ts';

interface Controller {
  /** The package that it needs. As drives, all are alike. */
  edition: string;
  /** The id that it has here. */
  place: string;
  takesItAsItIs?: boolean;
  at?: 'drive' | 'out';
  /** It has been told to become a drive. */
  isSentOff?: boolean;
  isRunning?: boolean;
  hasFirmware?: boolean;
}
interface World {
  all: Update[];
  /** The package that the next drive gets. */
  note?: string;
  controllers: Controller[];
}

const kind = { productName: 'DRIVE', versionId: '' };

/** What can happen next to one of the controllers, and what the program does then. */
function eventsFor(world: World, one: Controller): Record<string, false | (() => unknown)> {
  const { all, controllers } = world;
  const { edition, place, at, takesItAsItIs, isSentOff, isRunning } = one;
  const identity = String(controllers.indexOf(one));
  const own = at ? undefined : all.find(({ deviceId }) => deviceId === place);
  const isFree = !all.some(({ stage }) => stage === 'running');
  const isTaken = controllers.some((other) => other !== one && !other.at && other.place === place);
  const begin = (): void => {
    one.isRunning = true;
    if (takesItAsItIs) take(own!, 'begun');
    else beginDrive(all, kind);
  };
  const finish = (hasFirmware: boolean): void => {
    Object.assign(one, { isRunning: false, hasFirmware });
    if (hasFirmware && at) Object.assign(one, { at: 'out', isSentOff: false });
    end(all, hasFirmware);
  };
  const leaveForFirmware = (): void => {
    const needsOther = world.note !== edition;
    if (!mayLeave(all, own!, kind, { needsOther })) return void take(own!, 'refused');
    world.note = edition;
    one.isSentOff = true;
    take(Object.assign(own!, { identity, kind }), 'sentOff');
  };
  return {
    'is asked for': !at && (() => Object.assign(ask(all, place) ?? {}, { identity })),
    'is sent off': !!own && isAsked(own) && (takesItAsItIs ? () => take(own, 'queued') : leaveForFirmware),
    leaves: !at && (() => [(one.at = 'out'), own && take(own, 'gone')]),
    'is back':
      at === 'out' &&
      !isTaken &&
      (() => {
        Object.assign(one, { at: undefined, isSentOff: false });
        comeBack(all, identity, place, !one.hasFirmware);
      }),
    'becomes a drive': at === 'out' && !!isSentOff && (() => (one.at = 'drive')),
    begins: isFree && (at === 'drive' || own?.stage === 'queued') && begin,
    fails: !!isRunning && (() => finish(false)),
    succeeds: !!isRunning && (() => finish(true)),
    'is pulled out': at === 'drive' && !isRunning && (() => (one.at = 'out')),
  };
}

const isThere = ({ controllers }: World): boolean => controllers.some(({ at }) => at === 'drive');

/** The time of one runs out. What has been away for so long comes as a drive no more. */
function runOutOf(world: World, one: Update): void {
  const { stage } = one;
  const wasLate = isLate(one);
  for (const each of world.all) each.age = each === one || (wasLate && isLate(each)) ? Infinity : 0;
  passSecond(world.all, isThere(world));
  for (const each of world.all) each.age = 0;
  if (wasLate && one.stage !== stage) for (const each of world.controllers) each.isSentOff = false;
}

function check(world: World): void {
  for (const { stage, identity } of world.all)
    if (stage === 'done' && identity)
      expect(world.controllers[Number(identity)]).toHaveProperty('hasFirmware', true);
  for (const { at, isRunning, edition } of world.controllers)
    if (at === 'drive' && isRunning) expect(world.note).toBe(edition);
  world.all = world.all.filter((one) => !isOver(one));
}

/** Without any further event, all come to their end, and the next one can begin. */
function checkEnd(world: World): void {
  if (world.all.some(({ stage }) => stage === 'running')) end(world.all, false);
  for (let rounds = 0; rounds < 3; rounds++) for (const one of [...world.all]) runOutOf(world, one);
  const left = world.all.filter((one) => !isOver(one));
  expect(left.filter((one) => !isThere(world) || shownStage(world.all, one) !== 'failed')).toEqual([]);
}

it.each<[string, Controller[]]>([
  [
    'of one edition',
    [
      { edition: 'I', place: 'A' },
      { edition: 'I', place: 'B' },
    ],
  ],
  [
    'of two editions',
    [
      { edition: 'I', place: 'A' },
      { edition: 'II', place: 'B' },
    ],
  ],
  [
    'at one place',
    [
      { edition: 'I', place: 'A' },
      { edition: 'II', place: 'A', at: 'out' },
    ],
  ],
  [
    'of two kinds',
    [
      { edition: 'I', place: 'A' },
      { edition: 'II', place: 'B', takesItAsItIs: true },
    ],
  ],
])('leads two controllers %s to an end, whatever happens in whatever order', (_, controllers) => {
  const known = new Set<string>();
  const next: [World, string[]][] = [[{ all: [], controllers }, []]];
  for (const [world, way] of next) {
    const events = world.controllers.flatMap((one, index) =>
      Object.entries(eventsFor(world, one)).flatMap(([name, happens]) =>
        happens ? [[index, name] as const] : [],
      ),
    );
    const ends = world.all.map((_, index) => [index, 'has no time left'] as const);
    for (const [index, name] of [...events, ...ends]) {
      const then = structuredClone(world);
      const steps = [...way, `${index} ${name}`];
      const one = then.controllers[index];
      const event = one && eventsFor(then, one)[name];
      try {
        if (event) event();
        else runOutOf(then, then.all[index]!);
        check(then);
        checkEnd(structuredClone(then));
      } catch (cause) {
        throw new Error(steps.join(', '), { cause });
      }
      const key = JSON.stringify(then, (name, value) => (name === 'age' ? undefined : value));
      if (!known.has(key)) next.push([then, steps]);
      known.add(key);
    }
  }
});

it('gives up none that is late while another one like it may still come', () => {
  const all = [299, 298].map((age): Update => ({ stage: 'missed', age, kind }));
  const stages = [1, 2].map(() => {
    passSecond(all, false);
    return all.map(({ stage }) => stage);
  });
  expect(stages).toEqual([
    ['missed', 'missed'],
    ['failed', 'failed'],
  ]);
});
