import {
  boxAround,
  pathThrough,
  pointsAlong,
  type Box,
  type Point,
} from '../../../ui/widgets/pictures/outline.ts';
import {
  withOpacity,
  group,
  lightness,
  path,
  type Attributes,
  type Markup,
  type Paints,
} from '../kit/drawing.ts';
import { cushion } from '../kit/relief.ts';
import { drawLight, sampleSurface } from '../kit/lighting.ts';
import { cached } from '../kit/cached.ts';
import { finishOn } from './materials.ts';

/** A thin dark edge. It separates white parts from a bright background, and is invisible on a dark one. */
export const contour: Attributes = {
  stroke: withOpacity('#1c222c', 0.35),
  'stroke-width': 2.6,
  'stroke-linejoin': 'round',
  'paint-order': 'stroke',
};

/** The box around a line, with a margin. Its left and upper edges are whole numbers. */
function boxOf(line: readonly Point[]): Box {
  const { x, y } = boxAround(line);
  return boxAround([...line, [Math.floor(x), Math.floor(y)]], 2);
}

/** Draws a polished part with round edges. `edge` is the width of the rounding. */
export function moulded(paints: Paints, points: readonly Point[], colour: string, edge: number): Markup {
  const outline = pathThrough(points);
  const finish = finishOn(lightness(colour) < 0.6 ? 'gloss' : 'satin', colour);
  const light = cached([points, edge, finish], () => {
    const line = pointsAlong(points, 8);
    const surface = cached([points, edge], () =>
      sampleSurface(cushion(line, edge, edge * 0.6), boxOf(line), 1),
    );
    return drawLight(surface, () => finish);
  });
  return (
    path(outline, { fill: colour, ...contour }) +
    group({ 'clip-path': paints.clip(path(outline, {})) }, light)
  );
}
