import type { Body } from '../../../ui/widgets/pictures/bodies.ts';
import {
  pathThrough,
  pointsAlong,
  symmetric,
  type Box,
  type Point,
} from '../../../ui/widgets/pictures/outline.ts';
import { faint, group, lightness, path, type Attributes, type Markup, type Paints } from '../kit/drawing.ts';
import { cushion } from '../kit/forms.ts';
import { lightOn, surfaceOf } from '../kit/relief.ts';
import { remembered } from '../kit/remembered.ts';
import type { Edition } from './editions.ts';
import { finishOn } from './materials.ts';

function boxOf(line: readonly Point[]): Box {
  const [xs, ys] = [line.map(([x]) => x), line.map(([, y]) => y)];
  const [x, y] = [Math.floor(Math.min(...xs)) - 2, Math.floor(Math.min(...ys)) - 2];
  return { x, y, width: Math.max(...xs) + 2 - x, height: Math.max(...ys) + 2 - y };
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

/** Triggers and shoulder keys, which the shell partly hides. */
export function shoulders(
  paints: Paints,
  body: Body,
  { triggers, bumpers }: Edition,
  isStill: boolean,
): Markup {
  const { trigger, bumper, shell, looseTrigger } = body;
  /** The shadow where one part goes behind the next; it must not draw a line round what stands free. */
  const gap = (from: number, to: number): Attributes => ({
    fill: 'none',
    stroke: paints.between([0, from], [0, to], faint('#000000', 0.6), '#00000000'),
    'stroke-width': 2.8,
  });
  const side = group(
    {},
    looseTrigger && !isStill ? '' : moulded(paints, trigger, triggers, 14),
    path(pathThrough(bumper), gap(208, 226)),
    moulded(paints, bumper, bumpers, 9),
  );
  return (
    paints.stamp(side) +
    paints.stamp(side, { transform: 'matrix(-1 0 0 1 1000 0)' }) +
    path(pathThrough(symmetric(shell)), gap(230, 300))
  );
}
