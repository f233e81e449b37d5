import type { Hsv } from '#common/colours.ts';
import { hsvToHsl } from '#ui/core/utils/colours.ts';

/** The colour of a light, as in profiles: a hexadecimal text on some models, and an object on others. */
export type LightColour = string | Hsv;

export const rainbow = 'linear-gradient(90deg in hsl longer hue, red, red)';

/** The CSS colour for a light. Dim colours are brightened to make their hue visible, but black stays black. */
export function shownColour(colour: LightColour): string {
  if (typeof colour === 'string') return colour;
  const isOff = colour.v === 0;
  const brightness = isOff ? 0 : 50 + colour.v / 2;
  const { h, s, l } = hsvToHsl({ ...colour, v: brightness });
  return `hsl(${h} ${s}% ${l}%)`;
}
