export interface Stick {
  x: number;
  y: number;
}

/** The current state of the controls. On the axes, left and up are negative, and the rim of a stick is 1. */
export interface Controls {
  pressed: ReadonlySet<string>;
  ls: Stick;
  rs: Stick;
  /** From 0, released, to 255, fully pulled. */
  LeftTrigger: number;
  RightTrigger: number;
  /** Both sticks keep circling, whatever `ls` and `rs` are. */
  circle: boolean;
}

/** What a player does to the controls. All others stay as they are. */
export interface ControlsChange extends Partial<Omit<Controls, 'pressed'>> {
  press?: readonly string[];
  release?: readonly string[];
}

export const neutralControls: Controls = {
  pressed: new Set(),
  ls: { x: 0, y: 0 },
  rs: { x: 0, y: 0 },
  LeftTrigger: 0,
  RightTrigger: 0,
  circle: false,
};

/** The time in which a circling stick travels the length of its radius, in ms. */
const RADIUS_TIME = 150;

/** The current position of a circling stick. */
export function circlingPosition(): Stick {
  const angle = performance.now() / RADIUS_TIME;
  return { x: Math.cos(angle), y: Math.sin(angle) };
}

const clamp = (position: number): number => Math.max(-1, Math.min(position, 1));
export const shiftStick = (stick: Stick, offset: Stick): Stick => ({
  x: clamp(stick.x + offset.x),
  y: clamp(stick.y + offset.y),
});

const triggers = { L2: 'LeftTrigger', R2: 'RightTrigger' } as const;

/**
 * Applies a change to the controls. A trigger counts as a pressed key as soon as it isn't fully released, and pressing
 * that key pulls it fully.
 */
export function changeControls(
  controls: Controls,
  { press = [], release = [], ...change }: ControlsChange,
): Controls {
  const pressed = new Set([...controls.pressed].filter((key) => !release.includes(key)).concat(press));
  const result = { ...controls, ...change, pressed };
  for (const [key, trigger] of Object.entries(triggers)) {
    if (change[trigger] === undefined && press.includes(key)) result[trigger] = 255;
    if (change[trigger] === undefined && release.includes(key)) result[trigger] = 0;
    if (result[trigger]) pressed.add(key);
    else pressed.delete(key);
  }
  return result;
}
