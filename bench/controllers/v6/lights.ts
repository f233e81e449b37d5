import type { LightState } from '../family.ts';
import { zeros } from '../shared/profile-parts.ts';

/** A light image has 5 animations of up to 8 frames, with a colour for each of 5 light zones. */
const LAST_ANIMATION = 4;
const MAX_FRAMES = 8;
const ZONES = 5;
/** An animation begins with the number of its frames, an unused byte, its slowness, and its brightness in per cent. */
const HEADER_LENGTH = 4;
const UNUSED_BYTE = 0;
const FULL_BRIGHTNESS = 100;
/** Red, green and blue. */
const COLOUR_LENGTH = 3;
const ANIMATION_LENGTH = HEADER_LENGTH + MAX_FRAMES * ZONES * COLOUR_LENGTH;
/** The highest speed of an animation. Images store its slowness: how much slower than this it is. */
const MAX_SPEED = 20;
/** How long a frame lasts at the highest speed, in ms. Each step of slowness adds the same time. */
const FRAME_TIME = 50;

/** A colour is a number such as 0xrrggbb. */
const BLACK = 0x000000;

interface Animation {
  /** From 0 to 20. */
  speed: number;
  /** The colour of each frame. */
  colours: readonly number[];
  /** Whether the colours move around the controller. By default, all zones have the same colour at a time. */
  isMoving?: boolean;
}

const factoryAnimations: Animation[] = [
  { speed: 12, colours: [0x00c8ff, 0x0050ff, 0x7800ff, 0xff00a0, 0x00ffb4], isMoving: true },
  { speed: 10, colours: [0xff0000, 0xffa500, 0xffff00, 0x00ff00, 0x00ffff, 0x0000ff, 0xff00ff] },
  { speed: 4, colours: [0x00c8ff, 0x000000] },
  { speed: 10, colours: [0xffffff] },
  { speed: 4, colours: [0x00ff50, 0x001e0a] },
];
/** How many frames each zone is ahead of the upper left one: lower left and right, upper left, home, upper right. */
const FRAMES_AHEAD_BY_ZONE = [3, 2, 0, 4, 1];

/** Returns the colour of each light zone in a frame. Frames after the last one of the animation are black. */
function frameColours({ colours, isMoving }: Animation, frame: number): number[] {
  if (frame >= colours.length) return FRAMES_AHEAD_BY_ZONE.map(() => BLACK);
  return FRAMES_AHEAD_BY_ZONE.map((framesAhead) => {
    const colourIndex = isMoving ? frame + framesAhead : frame;
    return colours[colourIndex % colours.length]!;
  });
}

/** Returns the bytes of an animation. Each animation has room for the highest number of frames. */
function animationBytes(animation: Animation): number[] {
  const frameCount = animation.colours.length;
  const slowness = MAX_SPEED - animation.speed;
  const header = [frameCount, UNUSED_BYTE, slowness, FULL_BRIGHTNESS];
  const frames = Array.from({ length: MAX_FRAMES }, (_, frame) => frameColours(animation, frame));
  const colourBytes = frames.flat().flatMap((colour) => [colour >> 16, (colour >> 8) & 255, colour & 255]);
  return [...header, ...colourBytes];
}

/**
 * The lights don't react to sound (0), the player's own effect has the number 0, the LED for the slot is white, moving
 * the controller wakes it up (1), and it falls asleep after 10 minutes.
 */
const deviceSettings = [0, 0, 255, 255, 255, 1, 10, ...zeros(7)];

/** Returns the image of the lights after a factory reset. */
export const factoryLightImage = (): number[] => {
  const selectedAnimation = 0;
  return [selectedAnimation, ...factoryAnimations.flatMap(animationBytes), ...deviceSettings];
};

/** The light zones in the order of the input report, which begins with home. */
const REPORTED_ZONES = [3, 0, 1, 2, 4];

/** Returns how far the animation is, in frames: 1.5 is halfway between the second frame and the third. */
function positionInFrames({ time, heldFrame }: LightState, slowness: number, frameCount: number): number {
  // A held frame is counted from 1.
  if (heldFrame) return Math.min(heldFrame, MAX_FRAMES) - 1;
  const frameTime = FRAME_TIME * (1 + slowness);
  return (time / frameTime) % frameCount;
}

/** Blends two colours. `share` is the part of the second one, from 0 to 1. */
const blend = (first: Uint8Array, second: Uint8Array, share: number): number[] =>
  Array.from(first, (channel, index) => channel * (1 - share) + second[index]! * share);

/** Returns the index of the selected animation, and red, green and blue of each light zone. */
export function reportedLights(image: Uint8Array, state: LightState): number[] {
  const [selectedAnimation = 0] = image;
  const animationAt = 1 + Math.min(selectedAnimation, LAST_ANIMATION) * ANIMATION_LENGTH;
  const animation = image.subarray(animationAt, animationAt + ANIMATION_LENGTH);
  const [storedFrameCount = 0, , slowness = 0, storedBrightness = 0] = animation;
  const frameCount = Math.min(Math.max(storedFrameCount, 1), MAX_FRAMES);
  const brightness = Math.min(storedBrightness, 100) / 100;

  // Each frame blends into the next one: at 2.25, the colours are those of frame 2 with a quarter of frame 3.
  const position = positionInFrames(state, slowness, frameCount);
  const frame = Math.floor(position);
  const nextFrame = (frame + 1) % frameCount;
  const nextFrameShare = position - frame;

  const colourOf = (frameIndex: number, zone: number): Uint8Array => {
    const colourAt = HEADER_LENGTH + (frameIndex * ZONES + zone) * COLOUR_LENGTH;
    return animation.subarray(colourAt, colourAt + COLOUR_LENGTH);
  };
  const zoneColours = REPORTED_ZONES.flatMap((zone) => {
    const colour = blend(colourOf(frame, zone), colourOf(nextFrame, zone), nextFrameShare);
    return colour.map((channel) => Math.round(channel * brightness));
  });
  return [selectedAnimation, ...zoneColours];
}
