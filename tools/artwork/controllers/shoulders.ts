import type { Body } from '../../../ui/widgets/pictures/bodies.ts';
import { pathThrough, symmetric } from '../../../ui/widgets/pictures/outline.ts';
import { faint, group, path, type Attributes, type Markup, type Paints } from '../kit/drawing.ts';
import type { Edition } from './editions.ts';
import { moulded } from './moulded.ts';

/** Triggers and shoulder keys, which the shell partly hides. */
export function shoulders(paints: Paints, body: Body, { triggers, bumpers }: Edition): Markup {
  const { trigger, bumper, shell } = body;
  /** The shadow where one part goes behind the next; it must not draw a line round what stands free. */
  const gap = (from: number, to: number): Attributes => ({
    fill: 'none',
    stroke: paints.between([0, from], [0, to], faint('#000000', 0.6), '#00000000'),
    'stroke-width': 2.8,
  });
  const side = group(
    {},
    moulded(paints, trigger, triggers, 14),
    path(pathThrough(bumper), gap(208, 226)),
    moulded(paints, bumper, bumpers, 9),
  );
  return paints.onBothSides(side) + path(pathThrough(symmetric(shell)), gap(230, 300));
}
