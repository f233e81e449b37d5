import { smoothFall, smoothRise } from '../kit/relief.ts';
import {
  blend,
  withStrength,
  lightOf,
  noise,
  gradient,
  addLights,
  type Light,
  type Scene,
} from '../kit/painting.ts';
import { glow, stars } from './sky.ts';

/** The height of the horizon. All heights count from the top of the picture. */
const horizon = 104;
const skyColourAt = gradient([0, '#12062e'], [45, '#43116a'], [80, '#c22f7d'], [horizon, '#ff8a5c']);
const sunColourAt = gradient([32, '#fff3a0'], [70, '#ff9d4a'], [106, '#ff2e78']);
const groundColourAt = gradient([horizon, '#5a1470'], [120, '#230a48'], [160, '#0a0420']);
const neon = lightOf('#ff55d6');

/** Returns the brightness at a position between glowing lines, which lie at all whole numbers. */
function linesAt(position: number, { halfWidth }: { halfWidth: number }): number {
  const fromNearestLine = Math.abs(position - Math.round(position)) / halfWidth;
  const line = smoothFall(0.4, 1, fromNearestLine);
  return line + 0.35 * glow(fromNearestLine, 2.4);
}

/** Returns the light of the ground: a glowing grid, and the reflection of the sun. */
function ground(x: number, y: number): Light {
  const belowHorizon = y - horizon;
  const distance = 1 / (belowHorizon + 0.6); // from the viewer
  // The farther away, the closer together the lines are in the picture. Far lines take up a larger share of the space
  // between them, so that all lines look equally thick.
  const linesAcross = linesAt(60 * distance, { halfWidth: 66 * distance * distance });
  const linesToHorizon = linesAt((x - 160) * distance * 0.75, { halfWidth: distance * 0.8 });
  const fadeAtHorizon = 0.35 + 0.5 * smoothRise(0, 14, belowHorizon);
  // The brightness is limited, so that crossings aren't twice as bright.
  const grid = Math.min(linesAcross + linesToHorizon, 1.1) * fadeAtHorizon;
  const reflection = glow(x - 160, 26) * (0.25 + 0.2 * noise(x / 14, y / 1.6));
  return addLights(groundColourAt(y), withStrength(neon, grid), lightOf('#ff9a5e', reflection));
}

function sky(x: number, y: number): Light {
  const sunRadius = 40;
  const fromSun = Math.hypot(x - 160, y - 72);
  const haze = lightOf('#ff5a7a', 0.55 * glow(Math.max(fromSun - sunRadius, 0), 22));
  const starlight = lightOf('#ffffff', stars(x, y, 0.3) * smoothFall(20, 80, y));
  const background = addLights(skyColourAt(y), haze, starlight);
  const belowFirstGap = y - 66;
  // There is a gap in the sun every 8 units. The gaps become wider towards the horizon.
  const isGap = belowFirstGap > 0 && belowFirstGap % 8 < 1 + belowFirstGap / 9;
  if (isGap) return background;
  const shareOfSun = smoothFall(sunRadius, sunRadius + 1, fromSun);
  return blend(background, sunColourAt(y), shareOfSun);
}

/** A low sun above a glowing grid that reaches to the horizon, with hills at both sides. */
export const sunset: Scene = (x, y) => {
  if (y > horizon) return ground(x, y);
  // 0 in the middle of the picture, where there are no hills, and 1 at its sides.
  const rise = smoothRise(60, 150, Math.abs(x - 160));
  const hilltop = horizon - 20 * rise * (0.35 + noise(x / 17, 3)) - 3 * noise(x / 4, 8);
  const isHill = rise > 0 && y > hilltop;
  if (!isHill) return sky(x, y);
  const glowingEdge = withStrength(neon, 0.55 * glow(y - hilltop, 1.6));
  return addLights(lightOf('#2e0d55'), glowingEdge);
};
