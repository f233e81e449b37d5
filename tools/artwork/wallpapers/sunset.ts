import { smoothStep } from '../kit/relief.ts';
import { blend, dimmed, light, noise, ramp, addLights, type Light, type Scene } from '../kit/painting.ts';
import { glow, stars } from './sky.ts';

/** The height of the horizon, from the top of the picture. */
const horizon = 104;
const skyAt = ramp([0, '#12062e'], [45, '#43116a'], [80, '#c22f7d'], [horizon, '#ff8a5c']);
const sunAt = ramp([32, '#fff3a0'], [70, '#ff9d4a'], [106, '#ff2e78']);
const floorAt = ramp([horizon, '#5a1470'], [120, '#230a48'], [160, '#0a0420']);
const neon = light('#ff55d6');

/** The brightness of glowing lines that lie at each whole number. */
function lineAt(position: number, width: number): number {
  const distance = Math.abs(position - Math.round(position)) / width;
  return smoothStep(1, 0.4, distance) + 0.35 * glow(distance, 2.4);
}

/** The ground with its glowing grid, and the reflection of the sun. */
function floor(x: number, y: number): Light {
  // How far away this part of the ground lies. It decides how close together the lines are.
  const distance = 1 / (y - horizon + 0.6);
  const lines =
    lineAt(60 * distance, 66 * distance * distance) + lineAt((x - 160) * distance * 0.75, distance * 0.8);
  const reflection = glow(x - 160, 26) * (0.25 + 0.2 * noise(x / 14, y / 1.6));
  return addLights(
    floorAt(y),
    dimmed(neon, Math.min(lines, 1.1) * (0.35 + 0.5 * smoothStep(0, 14, y - horizon))),
    dimmed(light('#ff9a5e'), reflection),
  );
}

/** The sky with the striped sun and some stars. */
function sky(x: number, y: number): Light {
  const distance = Math.hypot(x - 160, y - 72);
  /** The sun is striped: these parts of it are left out. */
  const isGap = y > 66 && (y - 66) % 8 < 1 + (y - 66) / 9;
  const haze = dimmed(light('#ff5a7a'), 0.55 * glow(Math.max(distance - 40, 0), 22));
  const night = dimmed(light('#ffffff'), stars(x, y, 0.3) * smoothStep(80, 20, y));
  return blend(addLights(skyAt(y), haze, night), sunAt(y), isGap ? 0 : smoothStep(41, 40, distance));
}

/** A low sun above a glowing grid that reaches to the horizon. */
export const sunset: Scene = (x, y) => {
  if (y > horizon) return floor(x, y);
  const rise = smoothStep(60, 150, Math.abs(x - 160));
  const hill = horizon - 20 * rise * (0.35 + noise(x / 17, 3)) - 3 * noise(x / 4, 8);
  return rise && y > hill ? addLights(light('#2e0d55'), dimmed(neon, 0.55 * glow(y - hill, 1.6))) : sky(x, y);
};
