import type { Hsv } from '#common/colours.ts';
import { hsvToHsl } from '#ui/core/utils/colours.ts';

/** The colour of a light: hexadecimal text or a record, whichever its controller's profile holds. */
export type LightColour = string | Hsv;

/** A gradient of all hues, for the track of a slider. */
export const rainbow = 'linear-gradient(90deg in hsl longer hue, red, red)';

/** A light's colour for the screen. Dim colours are brightened to show their hue. Only a light that is off is black. */
export function shownColour(colour: LightColour): string {
  if (typeof colour === 'string') return colour;
  const { h, s, l } = hsvToHsl({ ...colour, v: colour.v && 50 + colour.v / 2 });
  return `hsl(${h} ${s}% ${l}%)`;
}
