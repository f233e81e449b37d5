import type { Point } from '../../../ui/widgets/pictures/outline.ts';
import {
  circle,
  darker,
  ellipse,
  withOpacity,
  group,
  lighter,
  lightness,
  lineStyle,
  plainLineStyle,
  type Markup,
  type SvgDefs,
} from '../kit/drawing.ts';
import type { Edition } from './editions.ts';
import { origin, movedTo, roundShading, socket } from './sockets.ts';

/** Returns the radius of the metal ring around a stick. */
export const ringRadiusOf = (capRadius: number): number => 1.235 * capRadius;

function metalRing(defs: SvgDefs, radius: number, colour: string): Markup {
  const bright = lighter(colour, 0.5);
  const dark = darker(colour, 0.5);
  const reflections = defs.gradientAcross(
    dark,
    [0.14, bright],
    [0.32, colour],
    [0.5, lighter(colour, 0.75)],
    [0.68, colour],
    [0.86, bright],
    dark,
  );
  const shading = defs.gradientDown(
    withOpacity('#ffffff', 0.35),
    [0.4, withOpacity('#ffffff', 0)],
    [0.7, withOpacity('#000000', 0)],
    withOpacity('#000000', 0.5),
  );
  return [reflections, shading].map((stroke) => circle(origin, radius, lineStyle(stroke, 2.4))).join('');
}

/** Draws the notches in the rim of a stick's cap: a ring of dark dashes, and one of bright dashes for their edges. */
function notches(defs: SvgDefs, capRadius: number, colour: string): Markup {
  const dashedRing = (stroke: string, dashAndGap: string): Markup =>
    circle(origin, capRadius * 0.92, {
      ...plainLineStyle(stroke, capRadius * 0.1),
      'stroke-dasharray': dashAndGap,
    });
  const notchColour = withOpacity('#000000', lightness(colour) < 0.5 ? 0.6 : 0.3);
  const edgeColour = defs.gradientDown(withOpacity('#ffffff', 0.3), [0.45, withOpacity('#ffffff', 0)]);
  // In both rings, a dash and its gap are 2.8 long together, so that each bright edge lies at its notch.
  return dashedRing(notchColour, '1.3 1.5') + dashedRing(edgeColour, '.5 2.3');
}

export function stick(defs: SvgDefs, position: Point, capRadius: number, edition: Edition): Markup {
  const { shellColour, stickColour, ringColour } = edition;
  const ringRadius = ringRadiusOf(capRadius);
  const socketWithRing =
    socket(defs, ringRadius + 1.4, shellColour) + metalRing(defs, ringRadius, ringColour);
  const transparent = withOpacity('#000000', 0);
  const shadow = ellipse([0, capRadius * 0.17], [capRadius * 1.12, capRadius * 1.1], {
    fill: defs.gradientFromCentre({ shareOfWidth: 0.5 }, [0.8, '#000000'], [1, transparent]),
  });
  const cap =
    circle(origin, capRadius, { fill: stickColour }) +
    roundShading(defs, {
      radius: capRadius,
      crossSection: 'stickCap',
      finish: 'stickCap',
      colour: stickColour,
    });
  return group(movedTo(position), socketWithRing, shadow, cap, notches(defs, capRadius, stickColour));
}
