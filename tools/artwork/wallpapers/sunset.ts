import { smoothStep } from '../kit/forms.ts';
import { blend, dimmed, light, noise, ramp, sum, type Light, type Scene } from '../kit/painting.ts';
import { glow, stars } from './sky.ts';

const horizon = 104;
const skyAt = ramp([0, '#12062e'], [45, '#43116a'], [80, '#c22f7d'], [horizon, '#ff8a5c']);
const sunAt = ramp([32, '#fff3a0'], [70, '#ff9d4a'], [106, '#ff2e78']);
const floorAt = ramp([horizon, '#5a1470'], [120, '#230a48'], [160, '#0a0420']);
const neon = light('#ff55d6');

/** A shining line at each whole number. */
function lineAt(place: number, width: number): number {
  const distance = Math.abs(place - Math.round(place)) / width;
  return smoothStep(1, 0.4, distance) + 0.35 * glow(distance, 2.4);
}

function floor(x: number, y: number): Light {
  const away = 1 / (y - horizon + 0.6);
  const lines = lineAt(60 * away, 66 * away * away) + lineAt((x - 160) * away * 0.75, away * 0.8);
  const shine = glow(x - 160, 26) * (0.25 + 0.2 * noise(x / 14, y / 1.6));
  return sum(
    floorAt(y),
    dimmed(neon, Math.min(lines, 1.1) * (0.35 + 0.5 * smoothStep(0, 14, y - horizon))),
    dimmed(light('#ff9a5e'), shine),
  );
}

function sky(x: number, y: number): Light {
  const distance = Math.hypot(x - 160, y - 72);
  const isSlit = y > 66 && (y - 66) % 8 < 1 + (y - 66) / 9;
  const haze = dimmed(light('#ff5a7a'), 0.55 * glow(Math.max(distance - 40, 0), 22));
  const night = dimmed(light('#ffffff'), stars(x, y, 0.3) * smoothStep(80, 20, y));
  return blend(sum(skyAt(y), haze, night), sunAt(y), isSlit ? 0 : smoothStep(41, 40, distance));
}

/** A low sun over a grid that runs to the horizon. */
export const sunset: Scene = (x, y) => {
  if (y > horizon) return floor(x, y);
  const rise = smoothStep(60, 150, Math.abs(x - 160));
  const hill = horizon - 20 * rise * (0.35 + noise(x / 17, 3)) - 3 * noise(x / 4, 8);
  return rise && y > hill ? sum(light('#2e0d55'), dimmed(neon, 0.55 * glow(y - hill, 1.6))) : sky(x, y);
};
