import type { Point } from '../../../ui/widgets/pictures/outline.ts';
import {
  circle,
  darker,
  withOpacity,
  lighter,
  lightness,
  lineStyle,
  type Attributes,
  type Markup,
  type SvgDefs,
} from '../kit/drawing.ts';
import { OUTSIDE, smoothRise } from '../kit/relief.ts';
import { drawShading, sampleSurface, type Finish } from '../kit/lighting.ts';
import { memoize } from '../kit/memoize.ts';
import { finishOn, type FinishName } from './materials.ts';

/** Keys, sticks and the D-pad are drawn around this point, and then moved to their place by `movedTo`. */
export const origin: Point = [0, 0];
export const movedTo = ([x, y]: Point): Attributes => ({ transform: `translate(${x} ${y})` });

/** Draws the shadow of a round key or a stick on the shell. */
export function castShadow(defs: SvgDefs, position: Point, radius: number, shellColour: string): Markup {
  const strength = lightness(shellColour) < 0.5 ? 0.55 : 0.34;
  const shadowFill = defs.gradientFromCentre(
    { shareOfWidth: 0.5 },
    [0.55, withOpacity('#000000', strength)],
    [0.8, withOpacity('#000000', strength * 0.3)],
    withOpacity('#000000', 0),
  );
  // Light comes from above, so the shadow lies further down than the part.
  const [x, y] = position;
  return circle([x, y + 0.4 * radius], 1.2 * radius, { fill: shadowFill });
}

/** Returns the fill for the edge of a hole: dark above, where it lies in shadow, and bright below. */
export const holeEdgeFill = (defs: SvgDefs, colourAround: string): string =>
  defs.gradientDown(darker(colourAround, 0.5), [0.5, darker(colourAround, 0.2)], lighter(colourAround, 0.5));

export const insideOfHoleFill = (defs: SvgDefs): string => defs.gradientDown('#010102', '#0c0d10', '#1d1e23');

/** Draws the round hole in which a key or a stick sits. */
export function socket(defs: SvgDefs, radius: number, colourAround: string): Markup {
  const edge = circle(origin, radius + 1.4, { fill: holeEdgeFill(defs, colourAround) });
  const darkInside = circle(origin, radius, { fill: insideOfHoleFill(defs) });
  return edge + darkInside;
}

/**
 * The heights of round parts at a distance from their middle. Heights and distances are multiples of the part's radius.
 */
const crossSections = {
  dome: (distance: number) => 0.42 * Math.sqrt(1.2 - distance * distance),
  stickCap: (distance: number) => {
    const raisedRim = 0.1 * Math.exp(-(((distance - 0.84) / 0.08) ** 2));
    const hollowForThumb = 0.16 * Math.min(distance, 0.8) ** 2;
    const roundedEdge = 0.2 * smoothRise(0.88, 1.04, distance);
    return raisedRim + hollowForThumb - roundedEdge;
  },
  button: (distance: number) => 0.05 * distance ** 2 - 0.4 * smoothRise(0.72, 1.1, distance),
};

interface RoundShape {
  radius: number;
  crossSection: keyof typeof crossSections;
}

/** Draws the light and the shadows on a round part. */
const shadingOfRoundPart = memoize(
  ({ radius, crossSection, finish }: RoundShape & { finish: Finish }): Markup => {
    const relief = (x: number, y: number): number => {
      const distance = Math.hypot(x, y) / radius;
      // The surface goes on a little outside the part, as pixels on its edge reach beyond it.
      return distance < 1.04 ? crossSections[crossSection](distance) * radius : OUTSIDE;
    };
    const box = { x: -radius, y: -radius, width: 2 * radius, height: 2 * radius };
    const pixelSize = radius > 20 ? 1 : 0.5; // Small parts need finer pixels.
    return drawShading(sampleSurface(relief, box, { pixelSize }), () => finish);
  },
);

/** Draws the light, the shadows and the edge of a round part, which the caller has already drawn in its colour. */
export function roundShading(
  defs: SvgDefs,
  { radius, crossSection, finish, colour }: RoundShape & { finish: FinishName; colour: string },
): Markup {
  const shading = shadingOfRoundPart({ radius, crossSection, finish: finishOn(finish, colour) });
  const edgeColour = defs.gradientDown(
    withOpacity('#ffffff', 0.4),
    [0.35, withOpacity('#ffffff', 0)],
    [0.6, withOpacity('#000000', 0.45)],
    withOpacity('#000000', 0.75),
  );
  // The shading is reused, as a controller has several equal keys.
  return defs.reuse(shading) + circle(origin, radius, lineStyle(edgeColour));
}
