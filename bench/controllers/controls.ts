export interface Stick {
  x: number;
  y: number;
}

/** How a controller is held at this moment. Up and left are negative, a stick's rim is 1. */
export interface Controls {
  pressed: ReadonlySet<string>;
  ls: Stick;
  rs: Stick;
  /** 0 to 255 */
  LeftTrigger: number;
  RightTrigger: number;
  /** Both sticks go round, whatever else is said of them. */
  circle: boolean;
}

export interface Movement extends Partial<Omit<Controls, 'pressed'>> {
  press?: readonly string[];
  release?: readonly string[];
}

export const atRest: Controls = {
  pressed: new Set(),
  ls: { x: 0, y: 0 },
  rs: { x: 0, y: 0 },
  LeftTrigger: 0,
  RightTrigger: 0,
  circle: false,
};

/** A circling stick goes on by its radius in so many milliseconds. */
const CIRCLING = 150;

/** Where a circling stick is at this moment. */
export function circling(): Stick {
  const angle = performance.now() / CIRCLING;
  return { x: Math.cos(angle), y: Math.sin(angle) };
}

const atMost1 = (position: number): number => Math.max(-1, Math.min(position, 1));
export const shifted = (stick: Stick, by: Stick): Stick => ({
  x: atMost1(stick.x + by.x),
  y: atMost1(stick.y + by.y),
});

const triggers = { L2: 'LeftTrigger', R2: 'RightTrigger' } as const;

/** A trigger counts as pressed from the first bit of its way on; pressing it pulls it through. */
export function moved(controls: Controls, { press = [], release = [], ...movement }: Movement): Controls {
  const pressed = new Set([...controls.pressed].filter((key) => !release.includes(key)).concat(press));
  const result = { ...controls, ...movement, pressed };
  for (const [key, trigger] of Object.entries(triggers)) {
    if (movement[trigger] === undefined && press.includes(key)) result[trigger] = 255;
    if (movement[trigger] === undefined && release.includes(key)) result[trigger] = 0;
    if (result[trigger]) pressed.add(key);
    else pressed.delete(key);
  }
  return result;
}
