import {
  boxAround,
  pathThrough,
  pointsAlong,
  type Box,
  type Point,
} from '../../../ui/widgets/pictures/outline.ts';
import { faint, group, lightness, path, type Attributes, type Markup, type Paints } from '../kit/drawing.ts';
import { cushion } from '../kit/forms.ts';
import { lightOn, surfaceOf } from '../kit/relief.ts';
import { remembered } from '../kit/remembered.ts';
import { finishOn } from './materials.ts';

/** An edge that lets white parts stand out on a bright ground, and is not seen on a dark one. */
export const contour: Attributes = {
  stroke: faint('#1c222c', 0.35),
  'stroke-width': 2.6,
  'stroke-linejoin': 'round',
  'paint-order': 'stroke',
};

/** It begins on whole units. */
function boxOf(line: readonly Point[]): Box {
  const { x, y } = boxAround(line);
  return boxAround([...line, [Math.floor(x), Math.floor(y)]], 2);
}

/** A polished part with round edges. */
export function moulded(paints: Paints, points: readonly Point[], colour: string, edge: number): Markup {
  const outline = pathThrough(points);
  const finish = finishOn(lightness(colour) < 0.6 ? 'gloss' : 'satin', colour);
  const light = remembered([points, edge, finish], () => {
    const line = pointsAlong(points, 8);
    const surface = remembered([points, edge], () =>
      surfaceOf(cushion(line, edge, edge * 0.6), boxOf(line), 1),
    );
    return lightOn(surface, () => finish);
  });
  return (
    path(outline, { fill: colour, ...contour }) +
    group({ 'clip-path': paints.clip(path(outline, {})) }, light)
  );
}
