import type { Controller } from './controller.ts';
import type { Stick } from './controls.ts';

/** The bytes of a reply. Undefined if the controller sends none. */
type Reply = readonly number[] | undefined;
/** Carries out a command, and returns the reply. `parameters` are the bytes of the command after its code. */
type Command = (controller: Controller, parameters: Uint8Array) => Reply;

/** The codes of the commands. A report with a command has the code right after the id of the report. */
const WRITE_IMAGE = 3;
const READ_IMAGE = 4;
const OPEN_SLOT = 7;
const READ_FIRMWARE_VERSIONS = 9;
const READ_OPEN_SLOT = 11;
const CONTROL_LIGHTS = 13;
/** Like READ_IMAGE, for an image that the player has changed on the controller. */
const READ_CHANGED_IMAGE = 16;
const RECORD_MACRO = 22;
const RESTART_AS_DRIVE = 23;
const VIBRATE = 32;
const MOVE_STICK_CENTRE = 226;
const HEARTBEAT = 242;
const RESTART_AS_LOADER = 252;
const SET_CALIBRATION_STATE = 253;
const CALIBRATE = 254;

const IMAGE_REPLY = 5;
const ACKNOWLEDGEMENT = 6;
const FIRMWARE_VERSIONS_REPLY = 10;
const OPEN_SLOT_REPLY = 12;
const LIGHTS_REPLY = 14;
const CHANGED_IMAGE_REPLY = 17;
const STICK_CENTRE_REPLY = 227;

/** The replies to commands that don't ask for anything. */
const ACKNOWLEDGED = [ACKNOWLEDGEMENT, 0];
const BUSY = [ACKNOWLEDGEMENT, 1];

/** Slots 1 to 4 have the profiles, and slot 5 has the Shift layer. */
const FIRST_SLOT = 1;
const LAST_SLOT = 5;
/** The most bytes of an image in one report. */
const MAX_CHUNK_LENGTH = 58;

/** Commands address bytes of an image by the slot, two bytes for their position, and their number. */
const ADDRESS_LENGTH = 4;

/** Returns the bytes at the address in a command. Undefined if the image lacks some, or a report can't hold them. */
function findAddressedBytes({ images }: Controller, parameters: Uint8Array): Uint8Array | undefined {
  const [slot = 0, offsetHigh = 0, offsetLow = 0, length = 0] = parameters;
  const image = images.get(slot);
  const offset = offsetHigh * 256 + offsetLow;
  const end = offset + length;
  if (!image || end > image.length || length > MAX_CHUNK_LENGTH) return undefined;
  return image.subarray(offset, end);
}

/** Creates a command that reads from an image. The reply repeats the address before the bytes. */
const readCommand =
  (replyCode: number): Command =>
  (controller, parameters) => {
    const bytes = findAddressedBytes(controller, parameters);
    const address = parameters.subarray(0, ADDRESS_LENGTH);
    return bytes && [replyCode, ...address, ...bytes];
  };

/** Returns 8 bytes: the text "123" for version 1.2.3, and then zero characters. */
const versionText = (version = ''): Buffer => Buffer.from(version.replaceAll('.', '').padEnd(8, '\0'));

/** The directions in which a command can move the centre of a stick. The command has the index of one of them. */
const centreDirections: readonly Stick[] = [
  { x: -1, y: 0 },
  { x: 1, y: 0 },
  { x: 0, y: -1 },
  { x: 0, y: 1 },
];

/** The only commands to which plain controllers reply. */
const commandsWithReliableReply = new Set([
  WRITE_IMAGE,
  READ_IMAGE,
  OPEN_SLOT,
  READ_FIRMWARE_VERSIONS,
  READ_OPEN_SLOT,
  READ_CHANGED_IMAGE,
  MOVE_STICK_CENTRE,
]);

/** What a controller does for each command. It doesn't reply to invalid ones. */
const commands: Readonly<Record<number, Command>> = {
  [READ_IMAGE]: readCommand(IMAGE_REPLY),
  [READ_CHANGED_IMAGE]: readCommand(CHANGED_IMAGE_REPLY),

  [WRITE_IMAGE](controller, parameters) {
    const [slot = 0, offsetHigh = 0, offsetLow = 0] = parameters;
    const oldBytes = findAddressedBytes(controller, parameters);
    if (!oldBytes) return undefined;
    const newBytes = parameters.subarray(ADDRESS_LENGTH, ADDRESS_LENGTH + oldBytes.length);
    controller.write(slot, offsetHigh * 256 + offsetLow, newBytes);
    return ACKNOWLEDGED;
  },

  [OPEN_SLOT](controller, [slot = 0]) {
    if (slot < FIRST_SLOT || slot > LAST_SLOT) return undefined;
    controller.openSlot = slot;
    return ACKNOWLEDGED;
  },

  [READ_FIRMWARE_VERSIONS]: ({ firmware }) => [
    FIRMWARE_VERSIONS_REPLY,
    0,
    0,
    ...versionText(firmware.controller),
    ...versionText(firmware.receiver),
  ],

  /** Returns the number of the open slot. Real controllers return the first slot as 1 or as 0, and plain ones as 0. */
  [READ_OPEN_SLOT]: ({ openSlot, isPlain }) => [
    OPEN_SLOT_REPLY,
    isPlain && openSlot === FIRST_SLOT ? 0 : openSlot,
  ],

  /** Makes the light animation play, or holds one of its frames. Without parameters, only returns the colours. */
  [CONTROL_LIGHTS](controller, [isPlaying, frame]) {
    if (isPlaying) controller.heldFrame = 0;
    else if (frame) controller.heldFrame = frame;
    return [LIGHTS_REPLY, ...controller.lights()];
  },

  [MOVE_STICK_CENTRE](controller, [stickNumber = 0, directionNumber = 0, amountHigh = 0, amountLow = 0]) {
    const stick = (['ls', 'rs'] as const)[stickNumber];
    const direction = centreDirections[directionNumber];
    if (!stick || !direction) return [STICK_CENTRE_REPLY, 1];
    const amount = (amountHigh * 256 + amountLow) / 0x8000;
    controller.shiftCentre(stick, { x: direction.x * amount, y: direction.y * amount });
    return [STICK_CENTRE_REPLY, 0];
  },

  /** Starts to record a macro for a function key if `state` is 1. Otherwise, ends the recording. */
  [RECORD_MACRO](controller, [keyNumber = 0, state]) {
    if (state === 1) controller.startRecording(keyNumber);
    else controller.endRecording();
    return ACKNOWLEDGED;
  },

  [VIBRATE]({ vibrations }, [first, second, left = 0, right = 0]) {
    if (first === 0x66 && second === 0x55) vibrations.add({ left, right });
    return ACKNOWLEDGED;
  },

  /** Starts a calibration of `parts` (action 0), ends it and keeps its result (1), or cancels it (all others). */
  [CALIBRATE]({ calibration }, [action, parts = 0]) {
    if (action === 0) calibration.start(parts);
    else calibration.end(action === 1);
    return ACKNOWLEDGED;
  },

  [SET_CALIBRATION_STATE]: () => ACKNOWLEDGED,

  [RESTART_AS_DRIVE]({ connection }, [first, second]) {
    if (first === 0x55 && second === 0x88) connection?.enterUpdateMode('drive');
    return undefined;
  },

  [RESTART_AS_LOADER]({ connection }) {
    connection?.enterUpdateMode('loader');
    return undefined;
  },
};

/** Returns what a plain controller sends as its reply: often nothing, and as an acknowledgement, the command's code. */
function plainReply(code: number, reply: Reply): Reply {
  if (!reply || !commandsWithReliableReply.has(code)) return undefined;
  const isAcknowledgement = reply[0] === ACKNOWLEDGEMENT;
  return isAcknowledgement ? [code] : reply;
}

/** Lets a controller carry out a command. Returns its reply, or undefined if it sends none. */
export function executeCommand(controller: Controller, report: Uint8Array): Reply {
  // The report begins with its id.
  const [, code = 0] = report;
  const parameters = report.subarray(2);
  const { isPlain, faults } = controller;
  // Plain controllers never answer this command. All others do so even while they are busy, so no fault affects it.
  if (code === HEARTBEAT) return isPlain ? undefined : [HEARTBEAT, parameters[0]!];

  const command = commands[code];
  if (!command) return undefined;
  const fault = faults.takeFault(code);
  if (fault === 'ignore') return undefined;
  // Plain controllers send this, too, even for commands that they otherwise never answer.
  if (fault === 'refuse') return BUSY;
  const reply = command(controller, parameters);
  // The controller has carried out the command, but its reply gets lost.
  if (fault === 'lose') return undefined;
  return isPlain ? plainReply(code, reply) : reply;
}
