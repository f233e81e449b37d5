import type { Body } from '../../../ui/widgets/pictures/bodies.ts';
import { pathThrough, symmetric } from '../../../ui/widgets/pictures/outline.ts';
import { withOpacity, group, path, type Attributes, type Markup, type Paints } from '../kit/drawing.ts';
import type { Edition } from './editions.ts';
import { moulded } from './moulded.ts';

/** Draws the triggers and shoulder keys. The shell later covers their lower parts. */
export function shoulders(paints: Paints, body: Body, { triggers, bumpers }: Edition): Markup {
  const { trigger, bumper, shell } = body;
  /**
   * The style of the shadow where a part disappears behind the next one. It fades out between two heights, so that no
   * line shows along the free edges.
   */
  const shadow = (from: number, to: number): Attributes => ({
    fill: 'none',
    stroke: paints.gradientBetween([0, from], [0, to], withOpacity('#000000', 0.6), '#00000000'),
    'stroke-width': 2.8,
  });
  const rightSide = group(
    {},
    moulded(paints, trigger, triggers, 14),
    path(pathThrough(bumper), shadow(208, 226)),
    moulded(paints, bumper, bumpers, 9),
  );
  return paints.onBothSides(rightSide) + path(pathThrough(symmetric(shell)), shadow(230, 300));
}
