import { bodyOf, faceKeysOf, gripOf, type Body } from '../../../ui/widgets/pictures/bodies.ts';
import {
  mirrored,
  pathThrough,
  pointsAlong,
  symmetric,
  type Point,
} from '../../../ui/widgets/pictures/outline.ts';
import {
  withOpacity,
  group,
  lightness,
  openPathThrough,
  path,
  plainLineStyle,
  type Attributes,
  type Markup,
  type SvgDefs,
} from '../kit/drawing.ts';
import { cushion, depthInside, bump, sumOfReliefs, type Relief } from '../kit/relief.ts';
import { drawShading, sampleSurface, type Finish } from '../kit/lighting.ts';
import { memoize } from '../kit/memoize.ts';
import type { Edition } from './editions.ts';
import { finishOn, gripPatternFill } from './materials.ts';
import { contour } from './moulded.ts';
import { panel } from './panels.ts';
import { castShadow } from './sockets.ts';
import { ringRadiusOf } from './stick.ts';

const areaOnBothSides = (rightArea: readonly Point[], attributes: Attributes): Markup =>
  [rightArea, mirrored(rightArea)].map((area) => path(pathThrough(area), attributes)).join('');

const lineOnBothSides = (rightLine: readonly Point[], attributes: Attributes): Markup =>
  [rightLine, mirrored(rightLine)]
    .map((line) => path(openPathThrough(line), { fill: 'none', ...attributes }))
    .join('');

/** All controllers are drawn with their middle at this x. */
const middleX = 500;
/**
 * How far the shading of each half of a shell reaches over the middle, where both blend into each other without a seam.
 */
const overlap = 8;
/** The area of the right half's shading. */
const rightHalf = { x: middleX - overlap, y: 190, width: 236, height: 316 };

/** What the surface of a shell's front depends on. */
type FrontShape = Pick<Body, 'shell' | 'faceKeysMiddle'>;

/**
 * Returns the outline of a shell's right half, but with its left end far beyond the middle. `cushion` also rounds that
 * end, while the middle of a shell is flat.
 */
function outlineOfRightHalf({ shell }: FrontShape): Point[] {
  // The outline from the middle of the upper edge, around the right side, to the middle of the lower edge.
  const rightOutline = pointsAlong(symmetric(shell), 16).filter(([x]) => x >= middleX);
  const [, upperY] = rightOutline[0]!;
  const [, lowerY] = rightOutline.at(-1)!;
  const leftX = middleX - 200;
  return [[leftX, upperY], ...rightOutline, [leftX, lowerY]];
}

const reliefOfRightHalf = (shape: FrontShape): Relief =>
  sumOfReliefs(
    cushion(outlineOfRightHalf(shape), { edge: 46, height: 30 }),
    bump([692, 425], { reach: [42, 78], height: 13 }), // the grip
    bump(shape.faceKeysMiddle, { reach: [70, 55], height: -4 }), // a dip around the face keys
    bump([middleX, 300], { reach: [300, 170], height: 14 }), // the whole front
  );

const surfaceOfRightHalf = memoize((shape: FrontShape) =>
  sampleSurface(reliefOfRightHalf(shape), rightHalf, { pixelSize: 2 }),
);

interface ShadedHalf {
  shape: FrontShape;
  grip: readonly Point[];
  frontFinish: Finish;
  gripFinish: Finish;
}

/** Draws the light and the shadows on the right half of a shell. */
const shadingOfRightHalf = memoize(({ shape, grip, frontFinish, gripFinish }: ShadedHalf): Markup => {
  const depthInGrip = depthInside(pointsAlong(grip, 4));
  const isInGrip = (x: number, y: number): boolean => depthInGrip(x, y) > 0;
  const finishAt = (x: number, y: number): Finish => (isInGrip(x, y) ? gripFinish : frontFinish);
  // The strength of the shading rises from 0 to 1 in the overlap, where the left half's shading adds the rest.
  const overlapWidth = 2 * overlap; // on both sides of the middle
  const shareAt = (x: number): number => Math.min((x - rightHalf.x) / overlapWidth, 1);
  return drawShading(surfaceOfRightHalf(shape), finishAt, shareAt);
});

/** Draws the light and the shadows on both halves of a shell. */
function drawShellShading(defs: SvgDefs, body: Body, edition: Edition): Markup {
  const { shellColour, finish, gripColour } = edition;
  const { shell, faceKeysMiddle } = body;
  const hasRubberGrips = gripColour !== 'none';
  const rightHalfShading = shadingOfRightHalf({
    shape: { shell, faceKeysMiddle },
    grip: gripOf(body),
    frontFinish: finishOn(finish, shellColour),
    // The shadows on the grips are as strong as on the shell, even if the grips have another colour.
    gripFinish: finishOn(hasRubberGrips ? 'rubber' : finish, shellColour),
  });
  return defs.onBothSides(rightHalfShading);
}

/** Returns the style for a thin line of light along the outline. It only shows on the upper edge and on the sides. */
function edgeLightStyle(defs: SvgDefs): Attributes {
  // The gradient's centre lies near the lower edge, so the parts of the outline that are far from there are bright.
  const colour = defs.gradientAround(
    [middleX, 480],
    { radius: 290 },
    [0.68, withOpacity('#ffffff', 0)],
    [0.78, withOpacity('#ffffff', 0.4)],
    [1, withOpacity('#ffffff', 0.9)],
  );
  return plainLineStyle(colour, 1.1);
}

/** Draws the shadows of the face keys and the sticks. */
function shadowsOnShell(defs: SvgDefs, body: Body, shellColour: string): Markup {
  const keyRadius = body.faceKeyRadius + 1; // with a part of the gap around the key
  const stickRadius = ringRadiusOf(body.capRadius);
  const keyShadows = faceKeysOf(body).map(([, position]) =>
    castShadow(defs, position, keyRadius, shellColour),
  );
  const stickShadows = [body.leftStick, body.rightStick].map((position) =>
    castShadow(defs, position, stickRadius, shellColour),
  );
  return [...keyShadows, ...stickShadows].join('');
}

function drawGrips(defs: SvgDefs, body: Body, edition: Edition): Markup {
  const { shellColour, gripColour: colour = shellColour, gripPattern = 'dots' } = edition;
  if (colour === 'none') return ''; // the whole shell is clear
  const rightGrip = gripOf(body);
  const patternFill = gripPatternFill(defs, colour, gripPattern);
  return areaOnBothSides(rightGrip, { fill: colour }) + areaOnBothSides(rightGrip, { fill: patternFill });
}

/** Draws the seams between the front and the grips: dark lines with a bright lower edge. */
function drawSeams({ seam: rightSeam }: Body, shellColour: string): Markup {
  const isDark = lightness(shellColour) < 0.5;
  const lowerEdge = { stroke: withOpacity('#ffffff', isDark ? 0.14 : 0.8), transform: 'translate(0 1)' };
  const darkLine = { stroke: withOpacity('#000000', isDark ? 0.85 : 0.4) };
  return lineOnBothSides(rightSeam, lowerEdge) + lineOnBothSides(rightSeam, darkLine);
}

/** Draws the shell with its decoration, grips and panel, but without keys, sticks and lights. */
export function shell(defs: SvgDefs, assetsFolder: string, edition: Edition): Markup {
  const body = bodyOf(assetsFolder);
  const { shellColour, ornament } = edition;
  const outline = pathThrough(symmetric(body.shell));
  // Later parts cover earlier ones. What reaches beyond the outline is cut off.
  const details = group(
    defs.clippedTo(outline),
    ornament?.(defs, body) ?? '',
    drawGrips(defs, body, edition),
    panel(defs, assetsFolder, edition),
    drawShellShading(defs, body, edition),
    drawSeams(body, shellColour),
    shadowsOnShell(defs, body, shellColour),
  );
  return path(outline, { fill: shellColour, ...contour }) + details + path(outline, edgeLightStyle(defs));
}
