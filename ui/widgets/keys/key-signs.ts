import { circlePath } from '../pictures/outline.ts';

/**
 * The sign on a key: a text, or a drawing as SVG path data. The middle is at 0, 0, and no part of a drawing is more
 * than 14 units away from the middle.
 */
export interface KeySign {
  /** Thin lines of the drawing. */
  line?: string;
  /** Filled shapes of the drawing. */
  solid?: string;
  /** Thick lines of the drawing. A thick line without length is a dot. */
  bold?: string;
  /** Pale lines of the drawing. */
  soft?: string;
  /** Turns the drawing clockwise, in degrees, but not the text. */
  turn?: number;
  text?: string;
}

const ring = (radius: number): string => circlePath([0, 0], radius);

// `cross` is the outline of a D-pad. `upperArm` and `rightArm` each fill one of its arms.

const cross = 'M-4-12H4V-4H12V4H4V12H-4V4H-12V-4H-4Z';
const upperArm = 'M0 0L-4-4V-12H4V-4Z';
const rightArm = 'M0 0L4-4H12V4H4Z';
const arrow = 'M0 7V-7M-6-1L0-7L6-1';
const camera = { line: 'M-8-3V-7H-4M8-3V-7H4M-8 3V7H-4M8 3V7H4', bold: 'M0 0h0' };
const speaker = 'M-10-3H-7L-2-7V7L-7 3H-10Z';
const silent = { line: `${speaker}M3-3.5L10 3.5M10-3.5L3 3.5` };
const mouse = 'M-8-4A8 8 0 0 1 8-4V4A8 8 0 0 1-8 4Z';
const stickRim = ring(13);
const upperPartOfRim = 'M-7.5-10.6A13 13 0 0 1 7.5-10.6';

/** The signs of keys, by the keys' names in profiles, or the names that are printed on controllers. */
const signs: Readonly<Record<string, KeySign>> = {
  CRO: { line: 'M-6-6L6 6M6-6L-6 6' },
  CIR: { line: ring(7) },
  SQU: { line: 'M-6-6H6V6H-6Z' },
  TRI: { line: 'M0-7.5L7.5 5.5H-7.5Z' },

  Home: { line: 'M-8.5 0L0-8L8.5 0M-6-2V7.5H6V-2' },
  View: { line: 'M-8-7H3V3H-8Z', soft: 'M-3 7H8V-3' },
  Menu: { line: 'M-7-5.5H7M-7 0H7M-7 5.5H7' },
  Capture: camera,
  Screenshot: camera,
  Macro: { line: 'M-8-5.5H3M-8 0H-1M-8 5.5H-1', solid: 'M4-.5L8.5 3L4 6.5Z' },
  More: { bold: 'M-7 0h0M0 0h0M7 0h0' },
  Mute: silent,
  Shift: { line: 'M0-9L9 0H4.5V8H-4.5V0H-9Z' },
  NC: { line: `${ring(7.5)}M-5.3-5.3L5.3 5.3` },
  Keyboard: { line: 'M-11-6.5H11V6.5H-11Z', soft: 'M-7-2.5h0M-2.5-2.5h0M2-2.5h0M6.5-2.5h0M-5 2.5H5' },
  DPad: { line: cross },
  TouchABXY: { bold: 'M0-7h0M0 7h0M-7 0h0M7 0h0', soft: ring(13) },
  TouchRightStick: { text: 'R', soft: ring(13) },

  KB_SPACE: { line: 'M-11-1V4H11V-1' },
  KB_NUM_UP: { line: arrow },
  KB_NUM_DOWN: { line: arrow, turn: 180 },
  KB_NUM_LEFT: { line: arrow, turn: 270 },
  KB_NUM_RIGHT: { line: arrow, turn: 90 },
  KB_NUM_PLAY: { solid: 'M-8-6L1 0L-8 6Z', line: 'M5-6V6M9.5-6V6' },
  KB_NUM_STOP: { solid: 'M-5.5-5.5H5.5V5.5H-5.5Z' },
  KB_NUM_NEXT: { solid: 'M-7-6L2 0L-7 6Z', line: 'M6.5-6V6' },
  KB_NUM_PREV: { solid: 'M7-6L-2 0L7 6Z', line: 'M-6.5-6V6' },
  KB_NUM_MUTE: silent,
  KB_NUM_VOL_UP: { line: `${speaker}M2.5 0H10.5M6.5-4V4` },
  KB_NUM_VOL_DOWN: { line: `${speaker}M2.5 0H10.5` },
  KB_NUM_MIC_MUTE: {
    line: 'M-3-6A3 3 0 0 1 3-6V-1A3 3 0 0 1-3-1ZM-6.5-1A6.5 6.5 0 0 0 6.5-1M0 5.5V9M-9-9L9 9',
  },

  MS_LEFT_CLICK: { line: mouse, solid: 'M-8-2V-4A8 8 0 0 1-2-11.5V-2Z' },
  MS_MID_CLICK: { line: mouse, bold: 'M0-7V-3' },
  MS_RIGHT_CLICK: { line: mouse, solid: 'M8-2V-4A8 8 0 0 0 2-11.5V-2Z' },
  MS_BUTTON4: { line: mouse, text: '4' },
  MS_BUTTON5: { line: mouse, text: '5' },
  MS_WHEEL_UP: { soft: mouse, line: 'M0 5V-6M-4-2L0-6L4-2' },
  MS_WHEEL_DOWN: { soft: mouse, line: 'M0 5V-6M-4-2L0-6L4-2', turn: 180 },
};

/**
 * The angles of directions, in degrees clockwise from the top. Lower diagonals are called "Down" on the D-pad, and
 * "Under" on sticks.
 */
const directionAngles: Readonly<Record<string, number>> = {
  Up: 0,
  UpRight: 45,
  Right: 90,
  UnderRight: 135,
  DownRight: 135,
  Under: 180,
  UnderLeft: 225,
  DownLeft: 225,
  Left: 270,
  UpLeft: 315,
};

/**
 * The sign of a direction: the D-pad with a filled arm for names such as "Up", or the rim of a stick with a mark for
 * names such as "LSUp". Undefined for other keys.
 */
function directionSign(name: string): KeySign | undefined {
  const stick = /^[LR]S/.exec(name)?.[0] ?? '';
  const direction = name.slice(stick.length);
  const angle = directionAngles[direction];
  if (angle === undefined) return undefined;
  if (stick) {
    const leftOrRight = stick[0];
    return { text: leftOrRight, soft: stickRim, bold: upperPartOfRim, turn: angle };
  }
  const isDiagonal = angle % 90 !== 0;
  if (!isDiagonal) return { soft: cross, solid: upperArm, turn: angle };
  // `upperArm` and `rightArm` together point to the upper right, which is at 45°.
  return { soft: cross, solid: `${upperArm}${rightArm}`, turn: angle - 45 };
}

/** The sign on a key. Undefined if the key shows its name instead. */
export const signOf = (name: string): KeySign | undefined => signs[name] ?? directionSign(name);
