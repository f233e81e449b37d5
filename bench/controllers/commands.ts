import type { Controller } from './controller.ts';
import type { Stick } from './controls.ts';

type Reply = readonly number[] | undefined;
type Command = (controller: Controller, report: Uint8Array) => Reply;

const MOST_IN_REPORT = 58;
const HEARTBEAT = 242;
const ACKNOWLEDGED = [6, 0];
const BUSY = [6, 1];

/** The piece of an image that a report names. */
function pieceOf({ images }: Controller, report: Uint8Array): Uint8Array | undefined {
  const image = images.get(report[2]!);
  const offset = report[3]! * 256 + report[4]!;
  const end = offset + report[5]!;
  return image && end <= image.length && report[5]! <= MOST_IN_REPORT
    ? image.subarray(offset, end)
    : undefined;
}

const readAs =
  (code: number): Command =>
  (controller, report) => {
    const piece = pieceOf(controller, report);
    return piece && [code, ...report.subarray(2, 6), ...piece];
  };

/** 1.2.3 is sent as "123". */
const digits = (version = ''): Buffer => Buffer.from(version.replaceAll('.', '').padEnd(8, '\0'));

const directions: readonly Stick[] = [
  { x: -1, y: 0 },
  { x: 1, y: 0 },
  { x: 0, y: -1 },
  { x: 0, y: 1 },
];

/** Whose replies the program may rely on. The others are only obeyed by a plain controller. */
const promised = new Set([3, 4, 7, 9, 11, 16, 226]);

/** These come with a reply, unless they make no sense. */
const answered: Readonly<Record<number, Command>> = {
  3(controller, report) {
    const piece = pieceOf(controller, report);
    if (!piece) return undefined;
    controller.write(report[2]!, report[3]! * 256 + report[4]!, report.subarray(6, 6 + piece.length));
    return ACKNOWLEDGED;
  },
  4: readAs(5),
  16: readAs(17),
  7(controller, report) {
    if (report[2]! < 1 || report[2]! > 5) return undefined;
    controller.activeSlot = report[2]!;
    return ACKNOWLEDGED;
  },
  9: ({ firmware }) => [10, 0, 0, ...digits(firmware.controller), ...digits(firmware.dongle)],
  /** The first slot can also go by 0. */
  11: ({ activeSlot, isPlain }) => [12, isPlain && activeSlot === 1 ? 0 : activeSlot],
  /** Also plays the light animation or holds a frame of it; with zeros it only asks for the colours. */
  13(controller, report) {
    if (report[2]) controller.heldFrame = 0;
    else if (report[3]) controller.heldFrame = report[3];
    return [14, ...controller.lights()];
  },
  226(controller, report) {
    const direction = directions[report[3]!];
    const side = (['ls', 'rs'] as const)[report[2]!];
    if (!direction || !side) return [227, 1];
    const amount = (report[4]! * 256 + report[5]!) / 0x8000;
    controller.moveCentre(side, { x: direction.x * amount, y: direction.y * amount });
    return [227, 0];
  },
  22(controller, report) {
    controller.recordMacro(report[2]!, report[3] === 1);
    return ACKNOWLEDGED;
  },
  32({ vibrations }, report) {
    if (report[2] === 0x66 && report[3] === 0x55) vibrations.add({ left: report[4]!, right: report[5]! });
    return ACKNOWLEDGED;
  },
  /** Begins with the parts that are named, or ends, once it is done or without a result. */
  254({ calibration }, report) {
    if (report[2] === 0) calibration.begin(report[3]!);
    else calibration.end(report[2] === 1);
    return ACKNOWLEDGED;
  },
  253: () => ACKNOWLEDGED,
  /** After one of these it is a drive or a loader, and gone as a controller. */
  23({ link }, report) {
    if (report[2] === 0x55 && report[3] === 0x88) link?.takeFirmware('drive');
    return undefined;
  },
  252({ link }) {
    link?.takeFirmware('loader');
    return undefined;
  },
};

export function carryOut(controller: Controller, report: Uint8Array): Reply {
  const code = report[1]!;
  const isSilent = controller.isPlain && !promised.has(code);
  // However busy it is.
  if (code === HEARTBEAT) return isSilent ? undefined : [HEARTBEAT, report[2]!];
  const command = answered[code];
  const fate = command && controller.faults.fateOf(code);
  if (fate === 'refuse') return BUSY;
  const reply = fate === 'ignore' ? undefined : command?.(controller, report);
  if (fate === 'lose' || isSilent) return undefined;
  // It need not say more than what it has done.
  return reply === ACKNOWLEDGED && controller.isPlain ? [code] : reply;
}
