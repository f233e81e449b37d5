import {
  boxAround,
  pathThrough,
  pointsAlong,
  type Box,
  type Point,
} from '../../../ui/widgets/pictures/outline.ts';
import { group, lightness, path, type Markup, type Paints } from '../kit/drawing.ts';
import { cushion } from '../kit/forms.ts';
import { lightOn, surfaceOf } from '../kit/relief.ts';
import { remembered } from '../kit/remembered.ts';
import { finishOn } from './materials.ts';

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
  return path(outline, { fill: colour }) + group({ 'clip-path': paints.clip(path(outline, {})) }, light);
}
