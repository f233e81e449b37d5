import { ControlError, type ControlRoute } from '../control/route.ts';
import { moved, type Movement, type Stick } from './controls.ts';
import { slots, type Controller } from './controller.ts';
import { Faults, type FaultRequest } from './faults.ts';
import { keysOf } from './input-report.ts';
import {
  controllerOf,
  controllers,
  forgetControllers,
  plugIn,
  sleepAndWake,
  unplug,
  type PlugRequest,
} from './ports.ts';
import { flag, hex, integer, listOf, number, readBody, recordOf, text } from '../control/read-body.ts';

interface Change {
  slot: string;
  offset: number;
  bytes: Buffer;
}

const CURRENT_SLOT = 48;
/** Of faults, and of their milliseconds. */
const MOST = 1_000_000;

/** One that is unplugged can still be looked at, and be given faults for its return. */
function find(id: string): Controller {
  const controller = controllerOf(id);
  if (controller) return controller;
  throw new ControlError(404, `There is no controller "${id}"`);
}

function imageOf({ memory }: Controller, slot: string): Uint8Array {
  const image = memory.get(slot);
  if (image) return image;
  throw new ControlError(404, `No image "${slot}", only: ${[...memory.keys()].join(', ')}`);
}

const hexOf = (bytes: Uint8Array): string => Buffer.from(bytes).toString('hex');

const isPosition = (value: unknown): value is number => typeof value === 'number' && Math.abs(value) <= 1;
const stick = [
  '{x, y}, each from -1 to 1',
  (value: unknown): Stick | undefined => {
    const { x, y } = Object(value) as Partial<Stick>;
    return isPosition(x) && isPosition(y) ? { x, y } : undefined;
  },
] as const;

/** Without bytes, the slot becomes the active one, as when the player switches it on the controller. */
function change(controller: Controller, { slot = '', offset = 0, bytes }: Partial<Change>): void {
  if (controller.native && !bytes) return controller.native.switchTo(slot);
  const image = imageOf(controller, slot);
  const number = slots[slot]!;
  if (!bytes) {
    if (slot === 'Light') throw new ControlError(400, 'The lights are no slot that can be active');
    controller.activeSlot = number;
    return controller.announceChange(CURRENT_SLOT, 0, 0);
  }
  if (offset + bytes.length > image.length)
    throw new ControlError(400, `The image of ${slot} has ${image.length} bytes`);
  if (controller.native) return controller.native.change(slot, offset, bytes);
  controller.write(number, offset, bytes);
  controller.announceChange(number, offset, bytes.length);
}

/** What the control port can do with controllers. */
export const routes: ControlRoute[] = [
  { method: 'GET', pattern: '/controllers', handle: controllers },
  {
    method: 'POST',
    pattern: '/controllers',
    handle: ({ body }) => {
      const request = readBody<PlugRequest>(body, {
        model: text,
        mode: text,
        assetsFolder: text,
        productId: integer(0, 0xffff),
        reportRate: integer(250, 8000),
        firmware: text,
        isPlain: flag,
      });
      return plugIn({ model: '', ...request });
    },
  },
  { method: 'DELETE', pattern: '/controllers', handle: forgetControllers },
  { method: 'DELETE', pattern: '/controllers/ID', handle: ({ id }) => unplug(find(id).id) },
  {
    method: 'POST',
    pattern: '/controllers/ID/input',
    handle({ id, body }) {
      const controller = find(id);
      const keys = listOf(keysOf(controller.family.input));
      const trigger = integer(0, 255);
      const { tap = [], ...movement } = readBody<Movement & { tap: string[] }>(body, {
        press: keys,
        release: keys,
        tap: keys,
        ls: stick,
        rs: stick,
        LeftTrigger: trigger,
        RightTrigger: trigger,
        circle: flag,
      });
      controller.controls = moved(controller.controls, movement);
      for (const key of tap) {
        controller.controls = moved(controller.controls, { press: [key] });
        controller.controls = moved(controller.controls, { release: [key] });
      }
    },
  },
  {
    method: 'POST',
    pattern: '/controllers/ID/sleep',
    handle: ({ id }) => find(id).fallAsleep(),
  },
  { method: 'POST', pattern: '/sleep', handle: sleepAndWake },
  {
    method: 'GET',
    pattern: '/controllers/ID/image/SLOT',
    handle: ({ id, slot }) => ({ bytes: hexOf(imageOf(find(id), slot)) }),
  },
  {
    method: 'GET',
    pattern: '/controllers/ID/memory',
    handle: ({ id }) => Object.fromEntries([...find(id).memory].map(([name, bytes]) => [name, hexOf(bytes)])),
  },
  {
    method: 'POST',
    pattern: '/controllers/ID/change',
    handle({ id, body: { slot, ...rest } }) {
      const members = { slot: text, offset: integer(0, 0xffff), bytes: hex };
      change(find(id), readBody<Change>({ slot: String(slot), ...rest }, members));
    },
  },
  {
    method: 'GET',
    pattern: '/controllers/ID/log',
    handle({ id }) {
      const { reports, vibrations, native, goingOn } = find(id);
      return {
        reports: reports.entries.map(({ time, bytes }) => ({
          time,
          bytes: hexOf(bytes),
        })),
        vibration: vibrations.entries,
        calls: native?.calls.entries,
        goingOn,
      };
    },
  },
  {
    method: 'GET',
    pattern: '/controllers/ID/timing',
    handle: ({ id }) => ({ microseconds: find(id).deliveries.values() }),
  },
  {
    method: 'POST',
    pattern: '/controllers/ID/faults',
    handle({ id, body }) {
      const count = integer(0, MOST);
      find(id).faults = new Faults(
        readBody<FaultRequest>(body, {
          dropReplies: number(0, MOST),
          delayMs: count,
          failOpen: flag,
          duplicateReplies: flag,
          busyReplies: count,
          busyAfter: count,
          commands: recordOf({ refuse: count, lose: count, ignore: count }),
          leavingDelayMs: count,
          updateStatus: integer(-17, -1),
        }),
      );
    },
  },
];
