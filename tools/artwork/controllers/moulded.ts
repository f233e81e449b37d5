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
  type SvgDefs,
} from '../kit/drawing.ts';
import { cushion } from '../kit/relief.ts';
import { drawShading, sampleSurface, type Finish } from '../kit/lighting.ts';
import { memoize } from '../kit/memoize.ts';
import { finishOn } from './materials.ts';

/** A thin dark edge, which separates white parts from a bright background. */
export const contour: Attributes = {
  stroke: withOpacity('#1c222c', 0.35),
  'stroke-width': 2.6,
  'stroke-linejoin': 'round',
  // The edge is drawn first, so that the part covers its inner half.
  'paint-order': 'stroke',
};

/** Returns the box around an outline, with a margin. Its left and upper edges are whole numbers. */
function boxOf(outline: readonly Point[]): Box {
  const { x, y } = boxAround(outline);
  const upperLeft: Point = [Math.floor(x), Math.floor(y)];
  return boxAround([...outline, upperLeft], 2);
}

interface PartShape {
  outline: readonly Point[];
  /** The width of the rounding along the outline. */
  edge: number;
}

const surfaceOfPart = memoize(({ outline, edge }: PartShape) => {
  // `cushion` connects the points by straight lines, so more of them are needed for a smooth outline.
  const denseOutline = pointsAlong(outline, 8);
  const relief = cushion(denseOutline, { edge, height: edge * 0.6 });
  return sampleSurface(relief, boxOf(denseOutline), { pixelSize: 1 });
});

const shadingOfPart = memoize(({ shape, finish }: { shape: PartShape; finish: Finish }) =>
  drawShading(surfaceOfPart(shape), () => finish),
);

/** Draws a smooth part, such as a trigger. */
export function mouldedPart(defs: SvgDefs, shape: PartShape, colour: string): Markup {
  const outlinePath = pathThrough(shape.outline);
  const isBright = lightness(colour) >= 0.6;
  const finish = finishOn(isBright ? 'satin' : 'gloss', colour);
  const shading = shadingOfPart({ shape, finish });
  return path(outlinePath, { fill: colour, ...contour }) + group(defs.clippedTo(outlinePath), shading);
}
