import { faceKeysOf, gripOf, type Body } from '../../../ui/widgets/pictures/bodies.ts';
import {
  mirrored,
  pathThrough,
  pointsAlong,
  symmetric,
  type Point,
} from '../../../ui/widgets/pictures/outline.ts';
import { faint, group, lightness, path, type Attributes, type Markup, type Paints } from '../kit/drawing.ts';
import { cushion, depthInside, swelling, together, type Relief } from '../kit/forms.ts';
import { lightOn, surfaceOf } from '../kit/relief.ts';
import { remembered } from '../kit/remembered.ts';
import type { Edition } from './editions.ts';
import { finishOn, textured } from './materials.ts';
import { contour } from './moulded.ts';
import { panel } from './panels.ts';
import { castShadow } from './sockets.ts';
import { stickSocket } from './stick.ts';

/** A right-hand shape and its mirror. */
const both = (points: readonly Point[], attributes: Attributes, isClosed = true): Markup =>
  [points, mirrored(points)].map((side) => path(pathThrough(side, isClosed), attributes)).join('');

const middle = 500;
/** Both halves of the light overlap here, so that no seam shows between them. */
const overlap = 8;
const rightHalf = { x: middle - overlap, y: 190, width: 236, height: 316 };

/** The right half of a shell; what lies beyond the middle only continues it. */
function reliefOf({ shell, faceKeys }: Body): Relief {
  const half = pointsAlong(symmetric(shell), 16).filter(([x]) => x >= middle);
  const row = (y: number): Point[] => Array.from({ length: 40 }, (_, index) => [300 + index * 5, y] as const);
  const [upper, lower] = [half[0]![1], half.at(-1)![1]];
  return together(
    cushion([...row(upper), ...half, ...row(lower).reverse()], 46, 30),
    swelling([692, 425], [42, 78], 13),
    swelling(faceKeys, [70, 55], -4),
    swelling([middle, 300], [300, 170], 14),
  );
}

/** On the right half. */
function light(body: Body, { shell: colour, finish, grips }: Edition): Markup {
  const [face, rubber] = [finishOn(finish, colour), finishOn(grips === 'none' ? finish : 'rubber', colour)];
  return remembered([body.shell, body.seam, face, rubber], () => {
    const surface = remembered([body.shell, body.faceKeys], () => surfaceOf(reliefOf(body), rightHalf, 2));
    const depthInGrip = depthInside(pointsAlong(gripOf(body), 4));
    return lightOn(
      surface,
      (x, y) => (depthInGrip(x, y) > 0 ? rubber : face),
      (x) => Math.min((x - rightHalf.x) / (2 * overlap), 1),
    );
  });
}

/** A thin line of light on the upper edge and on the outer sides. */
const rim = (paints: Paints): Attributes => ({
  fill: 'none',
  stroke: paints.around(
    [middle, 480],
    290,
    [0.68, '#ffffff00'],
    [0.78, faint('#ffffff', 0.4)],
    [1, faint('#ffffff', 0.9)],
  ),
  'stroke-width': 1.1,
});

/** Of what stands out of the face. */
const shadows = (paints: Paints, body: Body, ground: string): Markup =>
  [
    ...faceKeysOf(body).map(([, at]) => castShadow(paints, at, body.faceKey + 1, ground)),
    ...[body.leftStick, body.rightStick].map((at) => castShadow(paints, at, body.cap * stickSocket, ground)),
  ].join('');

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
      isClear ? '' : both(grip, { fill: grips }) + both(grip, { fill: textured(paints, grips, texture) }),
      panel(paints, folder, edition),
      paints.onBothSides(light(body, edition)),
      both(
        body.seam,
        { fill: 'none', stroke: faint('#ffffff', isDark ? 0.14 : 0.8), transform: 'translate(0 1)' },
        false,
      ),
      both(body.seam, { fill: 'none', stroke: faint('#000000', isDark ? 0.85 : 0.4) }, false),
      shadows(paints, body, colour),
    ) +
    path(outline, rim(paints))
  );
}
