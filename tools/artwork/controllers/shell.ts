import { faceKeysOf, gripOf, type Body } from '../../../ui/widgets/pictures/bodies.ts';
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
  path,
  type Attributes,
  type Markup,
  type Paints,
} from '../kit/drawing.ts';
import { cushion, depthInside, bump, sumOfReliefs, type Relief } from '../kit/relief.ts';
import { drawLight, sampleSurface } from '../kit/lighting.ts';
import { cached } from '../kit/cached.ts';
import type { Edition } from './editions.ts';
import { finishOn, patternOn } from './materials.ts';
import { contour } from './moulded.ts';
import { panel } from './panels.ts';
import { castShadow } from './sockets.ts';
import { stickSocket } from './stick.ts';

/** Draws a shape of the right half and its mirror image. */
const drawOnBothSides = (points: readonly Point[], attributes: Attributes, isClosed = true): Markup =>
  [points, mirrored(points)].map((side) => path(pathThrough(side, isClosed), attributes)).join('');

/** The x coordinate of the controller's middle. */
const middle = 500;
/** How far the light of each half reaches over the middle, so that no seam shows between the halves. */
const overlap = 8;
const rightHalf = { x: middle - overlap, y: 190, width: 236, height: 316 };

/** The surface of a shell's right half. Left of the middle, it only continues the right half. */
function reliefOf({ shell, faceKeys }: Body): Relief {
  const half = pointsAlong(symmetric(shell), 16).filter(([x]) => x >= middle);
  const levelLine = (y: number): Point[] =>
    Array.from({ length: 40 }, (_, index) => [300 + index * 5, y] as const);
  const [upper, lower] = [half[0]![1], half.at(-1)![1]];
  return sumOfReliefs(
    cushion([...levelLine(upper), ...half, ...levelLine(lower).reverse()], 46, 30),
    bump([692, 425], [42, 78], 13),
    bump(faceKeys, [70, 55], -4),
    bump([middle, 300], [300, 170], 14),
  );
}

/** Draws the light on the right half of the shell. */
function light(body: Body, { shell: colour, finish, grips }: Edition): Markup {
  const [face, rubber] = [finishOn(finish, colour), finishOn(grips === 'none' ? finish : 'rubber', colour)];
  return cached([body.shell, body.seam, face, rubber], () => {
    const surface = cached([body.shell, body.faceKeys], () => sampleSurface(reliefOf(body), rightHalf, 2));
    const depthInGrip = depthInside(pointsAlong(gripOf(body), 4));
    return drawLight(
      surface,
      (x, y) => (depthInGrip(x, y) > 0 ? rubber : face),
      (x) => Math.min((x - rightHalf.x) / (2 * overlap), 1),
    );
  });
}

/** The style of the outline: a thin line of light on the upper edge and on the outer sides. */
const rim = (paints: Paints): Attributes => ({
  fill: 'none',
  stroke: paints.radialGradientAt(
    [middle, 480],
    290,
    [0.68, '#ffffff00'],
    [0.78, withOpacity('#ffffff', 0.4)],
    [1, withOpacity('#ffffff', 0.9)],
  ),
  'stroke-width': 1.1,
});

/** Draws the shadows of the keys and sticks that stand out of the shell. */
const shadows = (paints: Paints, body: Body, background: string): Markup =>
  [
    ...faceKeysOf(body).map(([, at]) => castShadow(paints, at, body.faceKey + 1, background)),
    ...[body.leftStick, body.rightStick].map((at) =>
      castShadow(paints, at, body.cap * stickSocket, background),
    ),
  ].join('');

/** Draws the shell with its grips, decoration and plate. */
export function shell(paints: Paints, folder: string, body: Body, edition: Edition): Markup {
  const { shell: colour, grips = colour, texture = 'dots', ornament } = edition;
  const outline = pathThrough(symmetric(body.shell));
  const isDark = lightness(colour) < 0.5;
  const isClear = grips === 'none';
  const grip = gripOf(body);
  return (
    path(outline, { fill: colour, ...contour }) +
    group(
      { 'clip-path': paints.clip(path(outline, {})) },
      ornament?.(paints, body) ?? '',
      isClear
        ? ''
        : drawOnBothSides(grip, { fill: grips }) +
            drawOnBothSides(grip, { fill: patternOn(paints, grips, texture) }),
      panel(paints, folder, edition),
      paints.onBothSides(light(body, edition)),
      drawOnBothSides(
        body.seam,
        { fill: 'none', stroke: withOpacity('#ffffff', isDark ? 0.14 : 0.8), transform: 'translate(0 1)' },
        false,
      ),
      drawOnBothSides(
        body.seam,
        { fill: 'none', stroke: withOpacity('#000000', isDark ? 0.85 : 0.4) },
        false,
      ),
      shadows(paints, body, colour),
    ) +
    path(outline, rim(paints))
  );
}
