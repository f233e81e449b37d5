import { someRows } from '#common/models.ts';
import { modelOf } from './bodies.ts';
import { glassWindows, type LightLine } from './lights.ts';

/** Short bars of light in a row behind a model's glass. */
interface LampRow {
  length: number;
  width: number;
  /** From one place to the next. */
  pitch: number;
  /** The zone of each lamp, and its place counted from the middle. */
  lamps: readonly (readonly [zone: string, place: number])[];
}

const rows = someRows<LampRow>({
  V7: {
    length: 6,
    width: 2.4,
    pitch: 11,
    lamps: [
      ['slot1', -1.5],
      ['slot2', -0.5],
      ['slot3', 0.5],
      ['slot4', 1.5],
    ],
  },
  W4_8K: {
    length: 6.9,
    width: 3,
    pitch: 10,
    lamps: [
      ['rgbProfileSideLeft', -3],
      ['rgbProfileMiddleLeft', -1],
      ['rgbProfileMiddle', 0],
      ['rgbProfileMiddleRight', 1],
      ['rgbProfileSideRight', 3],
    ],
  },
  Z9CE: {
    length: 5.9,
    width: 2.4,
    pitch: 7.64,
    lamps: [
      ['outerLamps', -3],
      ['innerLamps', -1],
      ['middleLamp', 0],
      ['innerLamps', 1],
      ['outerLamps', 3],
    ],
  },
});

export function lampLines(assetsFolder: string): LightLine[] {
  const model = modelOf(assetsFolder);
  const row = rows[model];
  const window = glassWindows[model];
  if (!row || !window) return [];
  const straight = row.length - row.width;
  const [x, y] = [window.x + (window.width - straight) / 2, window.y + window.height / 2];
  return row.lamps.map(([zone, place]) => {
    const start = x + place * row.pitch;
    return {
      zones: [zone],
      path: `M${start} ${y}h${straight}`,
      box: { x: start, y, width: straight, height: 0 },
      width: row.width,
    };
  });
}
