import type { Controller } from './controller.ts';
import type { Stick } from './controls.ts';

type Reply = readonly number[] | undefined;
type Command = (controller: Controller, report: Uint8Array) => Reply;

const MAX_CHUNK_LENGTH = 58;
const HEARTBEAT = 242;
const ACKNOWLEDGED = [6, 0];
const BUSY = [6, 1];

/** The bytes of an image that a command addresses. Undefined if they are outside the image, or too many for one report. */
function chunkOf({ images }: Controller, report: Uint8Array): Uint8Array | undefined {
  const image = images.get(report[2]!);
  const offset = report[3]! * 256 + report[4]!;
  const end = offset + report[5]!;
  return image && end <= image.length && report[5]! <= MAX_CHUNK_LENGTH
    ? image.subarray(offset, end)
    : undefined;
}

/** A command that reads from an image. Its reply begins with this code. */
const readCommand =
  (replyCode: number): Command =>
  (controller, report) => {
    const chunk = chunkOf(controller, report);
    return chunk && [replyCode, ...report.subarray(2, 6), ...chunk];
  };

/** The version 1.2.3 as the text "123", filled up to 8 bytes. */
const versionDigits = (version = ''): Buffer => Buffer.from(version.replaceAll('.', '').padEnd(8, '\0'));

/** The directions in which the centre of a stick can be moved. */
const directions: readonly Stick[] = [
  { x: -1, y: 0 },
  { x: 1, y: 0 },
  { x: 0, y: -1 },
  { x: 0, y: 1 },
];

/** The codes of the commands that every controller replies to. A plain controller carries out the others without a reply. */
const requiredReplies = new Set([3, 4, 7, 9, 11, 16, 226]);

/** What a controller does for each command code, and its reply. It doesn't reply to invalid requests. */
const commands: Readonly<Record<number, Command>> = {
  /** Writes to an image. */
  3(controller, report) {
    const chunk = chunkOf(controller, report);
    if (!chunk) return undefined;
    controller.write(report[2]!, report[3]! * 256 + report[4]!, report.subarray(6, 6 + chunk.length));
    return ACKNOWLEDGED;
  },
  4: readCommand(5),
  16: readCommand(17),
  /** Switches to another slot. */
  7(controller, report) {
    if (report[2]! < 1 || report[2]! > 5) return undefined;
    controller.activeSlot = report[2]!;
    return ACKNOWLEDGED;
  },
  /** Returns the firmware versions. */
  9: ({ firmware }) => [10, 0, 0, ...versionDigits(firmware.controller), ...versionDigits(firmware.dongle)],
  /** Returns the active slot. Some controllers return 0 for the first one, and so does a plain one. */
  11: ({ activeSlot, isPlain }) => [12, isPlain && activeSlot === 1 ? 0 : activeSlot],
  /**
   * Replies with the colours of the lights. Byte 2 makes the light animation play, and byte 3 holds one of its key
   * frames. If both are 0, nothing changes.
   */
  13(controller, report) {
    if (report[2]) controller.heldFrame = 0;
    else if (report[3]) controller.heldFrame = report[3];
    return [14, ...controller.lights()];
  },
  /** Moves the centre of a stick. */
  226(controller, report) {
    const direction = directions[report[3]!];
    const stick = (['ls', 'rs'] as const)[report[2]!];
    if (!direction || !stick) return [227, 1];
    const amount = (report[4]! * 256 + report[5]!) / 0x8000;
    controller.shiftCentre(stick, { x: direction.x * amount, y: direction.y * amount });
    return [227, 0];
  },
  /** Starts or ends the recording of a macro. */
  22(controller, report) {
    controller.recordMacro(report[2]!, report[3] === 1);
    return ACKNOWLEDGED;
  },
  /** Sets the strengths of the motors. */
  32({ vibrations }, report) {
    if (report[2] === 0x66 && report[3] === 0x55) vibrations.add({ left: report[4]!, right: report[5]! });
    return ACKNOWLEDGED;
  },
  /**
   * Byte 2 is 0 to start a calibration of the parts in byte 3, 1 to end it and keep its result, and otherwise cancels
   * it.
   */
  254({ calibration }, report) {
    if (report[2] === 0) calibration.start(report[3]!);
    else calibration.end(report[2] === 1);
    return ACKNOWLEDGED;
  },
  253: () => ACKNOWLEDGED,
  /** Restarts the controller as a removable drive, which takes firmware. */
  23({ link }, report) {
    if (report[2] === 0x55 && report[3] === 0x88) link?.enterUpdateMode('drive');
    return undefined;
  },
  /** Restarts the controller as a loader, which takes firmware without being a drive. */
  252({ link }) {
    link?.enterUpdateMode('loader');
    return undefined;
  },
};

/** Carries out a command, unless a fault prevents that. Returns the reply, or undefined if there is none. */
export function executeCommand(controller: Controller, report: Uint8Array): Reply {
  const code = report[1]!;
  const isSilent = controller.isPlain && !requiredReplies.has(code);
  // Even a busy controller answers the heartbeat.
  if (code === HEARTBEAT) return isSilent ? undefined : [HEARTBEAT, report[2]!];
  const command = commands[code];
  const fault = command && controller.faults.nextFault(code);
  if (fault === 'refuse') return BUSY;
  const reply = fault === 'ignore' ? undefined : command?.(controller, report);
  if (fault === 'lose' || isSilent) return undefined;
  // A plain controller only repeats the code of the command to acknowledge it.
  return reply === ACKNOWLEDGED && controller.isPlain ? [code] : reply;
}
