export interface Colour {
  /** In degrees. */
  h: number;
  /** The saturation and the brightness, in per cent. */
  s: number;
  v: number;
}

export type Effect = 'off' | 'still' | 'breathing' | 'colourful' | 'rainbow' | 'radar';

interface EffectInput {
  /** In ms. */
  time: number;
  /** The place of the light along the strip, from 0 to 1. */
  position: number;
  /** The light's own colour, which not all effects use. */
  colour: Colour;
  /** In per cent. */
  brightness: number;
  /** From 0 to 100. */
  speed: number;
  /** How much of the rainbow the effect `colourful` shows along the strip, in per cent. */
  hueRange: number;
}

/** How many cycles an effect has completed after `time` ms. One takes 1 second at speed 100, and 20 seconds at 0. */
export const cyclesAt = (time: number, speed: number): number => (time * (5 + speed)) / 100_000;
/** Goes from 0 to 1 and back in each cycle. */
const wave = (cycles: number): number => (1 - Math.cos(cycles * 2 * Math.PI)) / 2;
/** Returns a darker colour. `factor` is from 0 to 1. */
const dim = (colour: Colour, factor: number): Colour => ({ ...colour, v: colour.v * factor });

/** Returns the current colour of a light. */
type LightEffect = (light: EffectInput) => Colour;

export const effects: Readonly<Record<Effect, LightEffect>> = {
  off: ({ colour }) => dim(colour, 0),
  still: ({ colour, brightness }) => dim(colour, brightness / 100),
  /** All lights glow and fade together. */
  breathing: ({ colour, brightness, time, speed }) =>
    dim(colour, (brightness / 100) * wave(cyclesAt(time, speed))),
  /** A part of a rainbow moves along the strip of lights: `hueRange` per cent. */
  colourful: ({ position, brightness, time, speed, hueRange }) => ({
    h: 360 * (cyclesAt(time, speed) + (position * hueRange) / 100),
    s: 100,
    v: brightness,
  }),
  /** A whole rainbow moves along the strip. */
  rainbow: (light) => effects.colourful({ ...light, hueRange: 100 }),
  /** A bright spot moves along the strip. */
  radar: ({ position, colour, brightness, time, speed }) =>
    dim(colour, (brightness / 100) * wave(cyclesAt(time, speed) + position)),
};

/** Converts a colour into red, green and blue, from 0 to 255. The hue must not be negative. */
export const rgb = ({ h, s, v }: Colour): number[] => {
  // The usual formula for HSV. The offsets are for red, green and blue, in sixths of the colour wheel.
  return [5, 3, 1].map((offset) => {
    const sixths = (offset + h / 60) % 6;
    const reduction = Math.max(0, Math.min(sixths, 4 - sixths, 1));
    return Math.round(2.55 * v * (1 - (s / 100) * reduction));
  });
};
