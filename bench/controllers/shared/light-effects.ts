/** The hue is in degrees, saturation and brightness are in per cent. */
export interface Colour {
  h: number;
  s: number;
  v: number;
}

export type Effect = 'off' | 'still' | 'breathing' | 'colourful' | 'rainbow' | 'radar';

interface LightInput {
  /** The time in the animation, in ms. */
  time: number;
  /** The light's position along the strip, from 0 to 1. */
  position: number;
  /** The light's own colour. Not all effects use it. */
  colour: Colour;
  /**
   * Five bytes for the brightness of the effects, four for the speed of the animated ones, and one for the range of
   * hues.
   */
  settings: Uint8Array;
}

/**
 * How many cycles an animation has completed. A cycle takes one second at the highest speed, and 20 seconds at the
 * lowest.
 */
export const cyclesAt = (time: number, speed = 0): number => (time * (5 + speed)) / 100_000;
const wave = (cycles: number): number => (1 - Math.cos(cycles * 2 * Math.PI)) / 2;
const dim = (colour: Colour, factor: number): Colour => ({ ...colour, v: colour.v * factor });

/** The colour that each effect gives a light at one moment. */
export const effects: Readonly<Record<Effect, (input: LightInput) => Colour>> = {
  off: ({ colour }) => dim(colour, 0),
  still: ({ colour, settings }) => dim(colour, settings[0]! / 100),
  breathing: ({ colour, settings, time }) =>
    dim(colour, (settings[1]! / 100) * wave(cyclesAt(time, settings[5]))),
  colourful: ({ position, settings, time }) => ({
    h: 360 * (cyclesAt(time, settings[6]) + (position * settings[9]!) / 100),
    s: 100,
    v: settings[2]!,
  }),
  rainbow: ({ position, settings, time }) => ({
    h: 360 * (cyclesAt(time, settings[7]) + position),
    s: 100,
    v: settings[3]!,
  }),
  radar: ({ position, colour, settings, time }) =>
    dim(colour, (settings[4]! / 100) * wave(cyclesAt(time, settings[8]) + position)),
};

/** Converts a colour into red, green and blue, from 0 to 255. */
export const rgb = ({ h, s, v }: Colour): number[] =>
  [5, 3, 1].map((offset) => {
    const sector = (offset + h / 60) % 6;
    const reduction = Math.max(0, Math.min(sector, 4 - sector, 1));
    return Math.round(2.55 * v * (1 - (s / 100) * reduction));
  });
