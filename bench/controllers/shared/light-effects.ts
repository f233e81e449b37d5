/** Hue in degrees, the others in per cent. */
export interface Colour {
  h: number;
  s: number;
  v: number;
}

export type Effect = 'off' | 'still' | 'breathing' | 'colourful' | 'rainbow' | 'radar';

interface Moment {
  /** In milliseconds. */
  time: number;
  /** How far along the strip the light is, from 0 to 1. */
  place: number;
  /** Its own colour, which not every effect shows. */
  colour: Colour;
  /** The brightness of the five effects, the speed of the four that move, and how many hues two of them show. */
  settings: Uint8Array;
}

/** The highest speed takes a second for a turn, the lowest twenty. */
export const turns = (time: number, speed = 0): number => (time * (5 + speed)) / 100_000;
const wave = (turned: number): number => (1 - Math.cos(turned * 2 * Math.PI)) / 2;
const dimmed = (colour: Colour, part: number): Colour => ({ ...colour, v: colour.v * part });

export const effects: Readonly<Record<Effect, (moment: Moment) => Colour>> = {
  off: ({ colour }) => dimmed(colour, 0),
  still: ({ colour, settings }) => dimmed(colour, settings[0]! / 100),
  breathing: ({ colour, settings, time }) =>
    dimmed(colour, (settings[1]! / 100) * wave(turns(time, settings[5]))),
  colourful: ({ place, settings, time }) => ({
    h: 360 * (turns(time, settings[6]) + (place * settings[9]!) / 100),
    s: 100,
    v: settings[2]!,
  }),
  rainbow: ({ place, settings, time }) => ({
    h: 360 * (turns(time, settings[7]) + place),
    s: 100,
    v: settings[3]!,
  }),
  radar: ({ place, colour, settings, time }) =>
    dimmed(colour, (settings[4]! / 100) * wave(turns(time, settings[8]) + place)),
};

export const rgb = ({ h, s, v }: Colour): number[] =>
  [5, 3, 1].map((offset) => {
    const turned = (offset + h / 60) % 6;
    const missing = Math.max(0, Math.min(turned, 4 - turned, 1));
    return Math.round(2.55 * v * (1 - (s / 100) * missing));
  });
