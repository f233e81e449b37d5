import type { LightShow } from '../family.ts';

const MOST_FRAMES = 8;
const LEDS = 5;
const ANIMATION_LENGTH = 4 + MOST_FRAMES * LEDS * 3;
const LAST_ANIMATION = 4;
const SLOWEST = 20;
/** How long a key frame lasts at the highest speed, and how much longer with each step down. */
const FRAME_TIME = 50;

interface Animation {
  speed: number;
  colours: readonly number[];
  /** The colours go round the controller, in place of all LEDs having the same. */
  turns?: boolean;
}

const factory: Animation[] = [
  { speed: 12, colours: [0x00c8ff, 0x0050ff, 0x7800ff, 0xff00a0, 0x00ffb4], turns: true },
  { speed: 10, colours: [0xff0000, 0xffa500, 0xffff00, 0x00ff00, 0x00ffff, 0x0000ff, 0xff00ff] },
  { speed: 4, colours: [0x00c8ff, 0x000000] },
  { speed: 10, colours: [0xffffff] },
  { speed: 4, colours: [0x00ff50, 0x001e0a] },
];
/** The place of each LED on the way round: lower left, lower right, upper left, home, upper right. */
const PLACES = [3, 2, 0, 4, 1];

function animationImage({ speed, colours, turns }: Animation): number[] {
  const bytes = [colours.length, 0, SLOWEST - speed, 100];
  for (let frame = 0; frame < MOST_FRAMES; frame++)
    for (const place of PLACES) {
      const colour = frame < colours.length ? colours[(frame + (turns ? place : 0)) % colours.length]! : 0;
      bytes.push(colour >> 16, (colour >> 8) & 255, colour & 255);
    }
  return bytes;
}

/** The profile LED is white, moving the controller wakes it, and it sleeps after 10 minutes. */
const settings = [0, 0, 255, 255, 255, 1, 10, 0, 0, 0, 0, 0, 0, 0];

export const lightImage = (): number[] => [0, ...factory.flatMap(animationImage), ...settings];

/** The input report has the LEDs in another order than the image: home comes first. */
const REPORTED = [3, 0, 1, 2, 4];

/** Plays the chosen animation; each key frame passes smoothly into the next. */
export function lights(image: Uint8Array, { time, heldFrame }: LightShow): number[] {
  const index = image[0]!;
  const animation = image.subarray(1 + Math.min(index, LAST_ANIMATION) * ANIMATION_LENGTH);
  const count = Math.min(Math.max(animation[0]!, 1), MOST_FRAMES);
  const played = (time / (FRAME_TIME * (1 + animation[2]!))) % count;
  const position = heldFrame ? Math.min(heldFrame, MOST_FRAMES) - 1 : played;
  const frame = Math.floor(position);
  const passed = position - frame;
  const brightness = Math.min(animation[3]!, 100) / 100;

  const byteAt = (ofFrame: number, led: number, part: number): number =>
    animation[4 + (ofFrame * LEDS + led) * 3 + part]!;
  const shown = (led: number, part: number): number => {
    const mixed = byteAt(frame, led, part) * (1 - passed) + byteAt((frame + 1) % count, led, part) * passed;
    return Math.round(mixed * brightness);
  };
  return [index, ...REPORTED.flatMap((led) => [shown(led, 0), shown(led, 1), shown(led, 2)])];
}
