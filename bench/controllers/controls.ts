/** The position of a stick. Its centre is 0, left and up are negative, and its rim is at a distance of 1. */
export interface Stick {
  x: number;
  y: number;
}

export interface Controls {
  /** Names of keys, such as CRO. */
  pressed: ReadonlySet<string>;
  ls: Stick;
  rs: Stick;
  /** From 0 (released) to 255 (fully pulled). */
  LeftTrigger: number;
  RightTrigger: number;
  /** Both sticks keep circling, whatever `ls` and `rs` are. */
  circle: boolean;
}

/** What a player does to the controls. Controls that are missing here stay as they are. */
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

/** How long a circling stick takes to travel the length of its radius, in ms. */
const RADIUS_TIME = 150;

export function circlingPosition(): Stick {
  const angle = performance.now() / RADIUS_TIME;
  return { x: Math.cos(angle), y: Math.sin(angle) };
}

const clamp = (position: number): number => Math.max(-1, Math.min(position, 1));
/** Moves a stick by an offset, but not beyond the ends of its axes. */
export const shiftStick = (stick: Stick, offset: Stick): Stick => ({
  x: clamp(stick.x + offset.x),
  y: clamp(stick.y + offset.y),
});

const FULLY_PULLED = 255;
/** The names of the triggers, by the keys that they also are. */
const triggersByKey = { L2: 'LeftTrigger', R2: 'RightTrigger' } as const;

/** Returns the controls after a change. Pressing L2 or R2 pulls the trigger fully, unless the change says how far. */
export function changeControls(
  controls: Controls,
  { press = [], release = [], ...positions }: ControlsChange,
): Controls {
  const stillPressed = [...controls.pressed].filter((key) => !release.includes(key));
  const pressed = new Set([...stillPressed, ...press]);
  const result = { ...controls, ...positions, pressed };
  for (const [key, trigger] of Object.entries(triggersByKey)) {
    if (positions[trigger] === undefined) {
      if (press.includes(key)) result[trigger] = FULLY_PULLED;
      if (release.includes(key)) result[trigger] = 0;
    }
    // A trigger that is pulled at all counts as a pressed key.
    if (result[trigger] > 0) pressed.add(key);
    else pressed.delete(key);
  }
  return result;
}
