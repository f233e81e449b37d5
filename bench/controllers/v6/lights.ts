import type { LightState } from '../family.ts';

const MAX_FRAMES = 8;
const LEDS = 5;
const ANIMATION_LENGTH = 4 + MAX_FRAMES * LEDS * 3;
const LAST_ANIMATION = 4;
/** The image stores how much slower than this speed the animation is. */
const MAX_SPEED = 20;
/** How long a key frame lasts at the highest speed, in ms. Each lower speed makes it longer by the same time. */
const FRAME_TIME = 50;

interface Animation {
  speed: number;
  colours: readonly number[];
  /** The colours move around the controller. Otherwise all LEDs have the same colour. */
  isMoving?: boolean;
}

const factoryAnimations: Animation[] = [
  { speed: 12, colours: [0x00c8ff, 0x0050ff, 0x7800ff, 0xff00a0, 0x00ffb4], isMoving: true },
  { speed: 10, colours: [0xff0000, 0xffa500, 0xffff00, 0x00ff00, 0x00ffff, 0x0000ff, 0xff00ff] },
  { speed: 4, colours: [0x00c8ff, 0x000000] },
  { speed: 10, colours: [0xffffff] },
  { speed: 4, colours: [0x00ff50, 0x001e0a] },
];
/**
 * The position of each LED around the controller. The LEDs are: lower left, lower right, upper left, home, upper right.
 */
const LED_POSITIONS = [3, 2, 0, 4, 1];

function animationImage({ speed, colours, isMoving }: Animation): number[] {
  const bytes = [colours.length, 0, MAX_SPEED - speed, 100];
  for (let frame = 0; frame < MAX_FRAMES; frame++)
    for (const position of LED_POSITIONS) {
      const colour =
        frame < colours.length ? colours[(frame + (isMoving ? position : 0)) % colours.length]! : 0;
      bytes.push(colour >> 16, (colour >> 8) & 255, colour & 255);
    }
  return bytes;
}

/**
 * The settings after the animations: the profile LED is white, moving the controller wakes it, and it sleeps after 10
 * minutes.
 */
const settings = [0, 0, 255, 255, 255, 1, 10, 0, 0, 0, 0, 0, 0, 0];

export const lightImage = (): number[] => [0, ...factoryAnimations.flatMap(animationImage), ...settings];

/** The LEDs in the order of the input report, which begins with home. */
const REPORTED_LEDS = [3, 0, 1, 2, 4];

/** The colours of the lights: plays the selected animation, in which each key frame blends into the next one. */
export function lights(image: Uint8Array, { time, heldFrame }: LightState): number[] {
  const index = image[0]!;
  const animation = image.subarray(1 + Math.min(index, LAST_ANIMATION) * ANIMATION_LENGTH);
  const frameCount = Math.min(Math.max(animation[0]!, 1), MAX_FRAMES);
  const playedPosition = (time / (FRAME_TIME * (1 + animation[2]!))) % frameCount;
  const position = heldFrame ? Math.min(heldFrame, MAX_FRAMES) - 1 : playedPosition;
  const frame = Math.floor(position);
  const blend = position - frame;
  const brightness = Math.min(animation[3]!, 100) / 100;

  const channelOf = (frameIndex: number, led: number, channel: number): number =>
    animation[4 + (frameIndex * LEDS + led) * 3 + channel]!;
  const shownChannel = (led: number, channel: number): number => {
    const blended =
      channelOf(frame, led, channel) * (1 - blend) +
      channelOf((frame + 1) % frameCount, led, channel) * blend;
    return Math.round(blended * brightness);
  };
  return [
    index,
    ...REPORTED_LEDS.flatMap((led) => [shownChannel(led, 0), shownChannel(led, 1), shownChannel(led, 2)]),
  ];
}
