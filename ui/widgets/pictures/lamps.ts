import { withRowsOfRelatives } from '#common/models.ts';
import { modelOf } from './bodies.ts';
import { glassWindows, type LightLine } from './lights.ts';

/** A row of lamps behind a controller's dark glass. Each lamp is a short horizontal bar with round ends. */
interface LampRow {
  /** The length of a lamp, including its round ends. */
  lampLength: number;
  thickness: number;
  /** The distance from one place in the row to the next. */
  placeDistance: number;
  /**
   * The light zone of each lamp, and how many places the lamp is to the right of the row's middle. Negative numbers are
   * to the left.
   */
  lamps: readonly (readonly [zone: string, placesFromMiddle: number])[];
}

const lampRows = withRowsOfRelatives<LampRow>({
  V7: {
    lampLength: 6,
    thickness: 2.4,
    placeDistance: 11,
    lamps: [
      ['slot1', -1.5],
      ['slot2', -0.5],
      ['slot3', 0.5],
      ['slot4', 1.5],
    ],
  },
  W4_8K: {
    lampLength: 6.9,
    thickness: 3,
    placeDistance: 10,
    lamps: [
      ['rgbProfileSideLeft', -3],
      ['rgbProfileMiddleLeft', -1],
      ['rgbProfileMiddle', 0],
      ['rgbProfileMiddleRight', 1],
      ['rgbProfileSideRight', 3],
    ],
  },
  Z9CE: {
    lampLength: 5.9,
    thickness: 2.4,
    placeDistance: 7.64,
    lamps: [
      ['outerLamps', -3],
      ['innerLamps', -1],
      ['middleLamp', 0],
      ['innerLamps', 1],
      ['outerLamps', 3],
    ],
  },
});

/** The lamps behind an edition's dark glass, each as a line to draw. Empty for editions without such lamps. */
export function lampLines(assetsFolder: string): LightLine[] {
  const model = modelOf(assetsFolder);
  const row = lampRows[model];
  const glass = glassWindows[model];
  if (!row || !glass) return [];
  // A line is shorter than its lamp: the round ends are added when the line is drawn.
  const lineLength = row.lampLength - row.thickness;
  /** Where the line would begin for a lamp in the middle of the glass. */
  const middleLineX = glass.x + (glass.width - lineLength) / 2;
  const y = glass.y + glass.height / 2;
  return row.lamps.map(([zone, placesFromMiddle]) => {
    const x = middleLineX + placesFromMiddle * row.placeDistance;
    return {
      zones: [zone],
      path: `M${x} ${y}h${lineLength}`,
      box: { x, y, width: lineLength, height: 0 },
      thickness: row.thickness,
    };
  });
}
