import { ControlError, type ControlRoute } from '../control/route.ts';
import { changeControls, type ControlsChange, type Stick } from './controls.ts';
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

interface PlayerChange {
  slot: string;
  offset: number;
  bytes: Buffer;
}

/** Announced in place of an image's number when the player has switched to another slot. */
const ACTIVE_SLOT_CHANGED = 48;
/** The greatest number of faults, and of milliseconds. */
const MAX_COUNT = 1_000_000;

/** Finds a controller by its id. It may be unplugged: its memory can still be read, and its faults can be set. */
function findController(id: string): Controller {
  const controller = controllerOf(id);
  if (controller) return controller;
  throw new ControlError(404, `There is no controller "${id}"`);
}

/** The stored bytes of a slot's image, or of a native record. */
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

/**
 * Changes bytes of an image or a record as the player would on the controller. Without bytes, switches to the slot
 * instead.
 */
function changeAsPlayer(
  controller: Controller,
  { slot = '', offset = 0, bytes }: Partial<PlayerChange>,
): void {
  if (controller.native && !bytes) return controller.native.activateSlot(slot);
  const image = imageOf(controller, slot);
  const slotNumber = slots[slot]!;
  if (!bytes) {
    if (slot === 'Light') throw new ControlError(400, 'The lights are no slot that can be active');
    controller.activeSlot = slotNumber;
    return controller.announceChange(ACTIVE_SLOT_CHANGED, 0, 0);
  }
  if (offset + bytes.length > image.length)
    throw new ControlError(400, `The image of ${slot} has ${image.length} bytes`);
  if (controller.native) return controller.native.changeAsPlayer(slot, offset, bytes);
  controller.write(slotNumber, offset, bytes);
  controller.announceChange(slotNumber, offset, bytes.length);
}

/** The control port's routes for controllers. */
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
  { method: 'DELETE', pattern: '/controllers/ID', handle: ({ id }) => unplug(findController(id).id) },
  {
    method: 'POST',
    pattern: '/controllers/ID/input',
    handle({ id, body }) {
      const controller = findController(id);
      const keys = listOf(keysOf(controller.family.input));
      const trigger = integer(0, 255);
      const { tap = [], ...change } = readBody<ControlsChange & { tap: string[] }>(body, {
        press: keys,
        release: keys,
        tap: keys,
        ls: stick,
        rs: stick,
        LeftTrigger: trigger,
        RightTrigger: trigger,
        circle: flag,
      });
      controller.controls = changeControls(controller.controls, change);
      for (const key of tap) {
        controller.controls = changeControls(controller.controls, { press: [key] });
        controller.controls = changeControls(controller.controls, { release: [key] });
      }
    },
  },
  {
    method: 'POST',
    pattern: '/controllers/ID/sleep',
    handle: ({ id }) => findController(id).fallAsleep(),
  },
  { method: 'POST', pattern: '/sleep', handle: sleepAndWake },
  {
    method: 'GET',
    pattern: '/controllers/ID/image/SLOT',
    handle: ({ id, slot }) => ({ bytes: hexOf(imageOf(findController(id), slot)) }),
  },
  {
    method: 'GET',
    pattern: '/controllers/ID/memory',
    handle: ({ id }) =>
      Object.fromEntries([...findController(id).memory].map(([name, bytes]) => [name, hexOf(bytes)])),
  },
  {
    method: 'POST',
    pattern: '/controllers/ID/change',
    handle({ id, body: { slot, ...rest } }) {
      const members = { slot: text, offset: integer(0, 0xffff), bytes: hex };
      changeAsPlayer(findController(id), readBody<PlayerChange>({ slot: String(slot), ...rest }, members));
    },
  },
  {
    method: 'GET',
    pattern: '/controllers/ID/log',
    handle({ id }) {
      const { reports, vibrations, native, goingOn } = findController(id);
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
    handle: ({ id }) => ({ microseconds: findController(id).deliveries.values() }),
  },
  {
    method: 'POST',
    pattern: '/controllers/ID/faults',
    handle({ id, body }) {
      const count = integer(0, MAX_COUNT);
      findController(id).faults = new Faults(
        readBody<FaultRequest>(body, {
          dropReplies: number(0, MAX_COUNT),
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
