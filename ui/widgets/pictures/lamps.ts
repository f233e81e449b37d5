import { someRows } from '#common/models.ts';
import { modelOf } from './bodies.ts';
import { glassWindows, type LightLine } from './lights.ts';

/** A row of lamps behind the glass of a model. Each lamp is a short bar with round ends. */
interface LampRow {
  /** The length of a lamp, with its round ends. */
  length: number;
  width: number;
  /** The distance from one place in the row to the next. */
  pitch: number;
  /** The light zone of each lamp, and its place in the row, counted from the middle. */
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
  const lengthWithoutEnds = row.length - row.width;
  const middleLampX = window.x + (window.width - lengthWithoutEnds) / 2;
  const y = window.y + window.height / 2;
  return row.lamps.map(([zone, place]) => {
    const x = middleLampX + place * row.pitch;
    return {
      zones: [zone],
      path: `M${x} ${y}h${lengthWithoutEnds}`,
      box: { x, y, width: lengthWithoutEnds, height: 0 },
      width: row.width,
    };
  });
}
