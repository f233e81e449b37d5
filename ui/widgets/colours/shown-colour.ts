import type { Hsv } from '#common/colours.ts';
import { hsvToHsl } from '#ui/core/utils/colours.ts';

/** Hexadecimal text or a record, as the light's model keeps it. */
export type LightColour = string | Hsv;

/** All hues, for the track of a slider. */
export const rainbow = 'linear-gradient(90deg in hsl longer hue, red, red)';

/** For the screen. A dim light keeps its hue there, and only one that is off is black. */
export function shownColour(colour: LightColour): string {
  if (typeof colour === 'string') return colour;
  const { h, s, l } = hsvToHsl({ ...colour, v: colour.v && 50 + colour.v / 2 });
  return `hsl(${h} ${s}% ${l}%)`;
}
