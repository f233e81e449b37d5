import { ControlError, type ControlRoute } from '../control/route.ts';
import { changeControls, type ControlsChange, type Stick } from './controls.ts';
import { hexOf } from './bytes.ts';
import { slotNumbers, type Controller } from './controller.ts';
import { Faults, type FaultRequest } from './faults.ts';
import { keysOf } from './input-report.ts';
import {
  controllerById,
  controllers,
  forgetControllers,
  plugIn,
  sleepAndWake,
  unplug,
  type PlugRequest,
} from './ports.ts';
import {
  flag,
  hex,
  integer,
  listOf,
  number,
  readBody,
  objectOf,
  text,
  type BodyMember,
} from '../control/read-body.ts';

interface PlayerChange {
  /** The name of a slot, or of a record of the native library. */
  slot: string;
  offset: number;
  /** The new bytes. Undefined if the player only opens the slot. */
  bytes: Buffer;
}

const MAX_COUNT = 1_000_000;

/** Finds a controller by its id, even if it's unplugged. Throws if there is none with this id. */
function findController(id: string): Controller {
  const controller = controllerById(id);
  if (controller) return controller;
  throw new ControlError(404, `There is no controller "${id}"`);
}

/** Returns the image of a slot, or a record. Throws if the controller has neither. */
function storedBytes({ memory }: Controller, slotOrRecord: string): Uint8Array {
  const bytes = memory.get(slotOrRecord);
  if (bytes) return bytes;
  throw new ControlError(404, `No image "${slotOrRecord}", only: ${[...memory.keys()].join(', ')}`);
}

const isPosition = (value: unknown): value is number => typeof value === 'number' && Math.abs(value) <= 1;
const stick: BodyMember<Stick> = {
  expected: '{x, y}, each from -1 to 1',
  read(value) {
    // `Object` makes it safe to read members of any value, such as null.
    const { x, y } = Object(value) as Partial<Stick>;
    return isPosition(x) && isPosition(y) ? { x, y } : undefined;
  },
};

/** Opens a slot as the player would on the controller. Throws if the player can't open it. */
function openSlotAsPlayer(controller: Controller, slotName: string): void {
  if (controller.nativeMemory) return controller.nativeMemory.openSlotAsPlayer(slotName);
  // `storedBytes` throws if the controller has no such slot.
  storedBytes(controller, slotName);
  if (slotName === 'Light') throw new ControlError(400, 'The lights are no slot that can be active');
  controller.openSlotAsPlayer(slotNumbers[slotName]!);
}

/** Changes an image or a record as the player would on the controller, which reports that. */
function changeBytesAsPlayer(
  controller: Controller,
  slotOrRecord: string,
  offset: number,
  bytes: Buffer,
): void {
  const { length } = storedBytes(controller, slotOrRecord);
  if (offset + bytes.length > length)
    throw new ControlError(400, `The image of ${slotOrRecord} has ${length} bytes`);
  if (controller.nativeMemory) return controller.nativeMemory.changeAsPlayer(slotOrRecord, offset, bytes);
  const slotNumber = slotNumbers[slotOrRecord]!;
  controller.write(slotNumber, offset, bytes);
  controller.announceChange(slotNumber, offset, bytes.length);
}

/** The requests that plug in controllers, use them as a player does, and inspect them. */
export const controllerRoutes: ControlRoute[] = [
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
      const keys = listOf(keysOf(controller.family.inputLayout));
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
      // Each tap is reported to the program as two changes.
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
    handle: ({ id, slot }) => ({ bytes: hexOf(storedBytes(findController(id), slot)) }),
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
    handle({ id, body }) {
      // Slots can also be given as numbers.
      const bodyWithText = { ...body, slot: String(body.slot) };
      const members = { slot: text, offset: integer(0, 0xffff), bytes: hex };
      const { slot = '', offset = 0, bytes } = readBody<PlayerChange>(bodyWithText, members);
      const controller = findController(id);
      if (bytes) changeBytesAsPlayer(controller, slot, offset, bytes);
      else openSlotAsPlayer(controller, slot);
    },
  },
  {
    method: 'GET',
    pattern: '/controllers/ID/log',
    handle({ id }) {
      const { receivedReports, vibrations, nativeMemory, goingOn } = findController(id);
      return {
        reports: receivedReports.entries.map(({ time, bytes }) => ({ time, bytes: hexOf(bytes) })),
        vibration: vibrations.entries,
        calls: nativeMemory?.calls.entries,
        goingOn,
      };
    },
  },
  {
    method: 'GET',
    pattern: '/controllers/ID/timing',
    handle: ({ id }) => ({ microseconds: findController(id).handlingTimes.values() }),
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
          commands: objectOf({ refuse: count, lose: count, ignore: count }),
          leavingDelayMs: count,
          updateStatus: integer(-17, -1),
        }),
      );
    },
  },
];
