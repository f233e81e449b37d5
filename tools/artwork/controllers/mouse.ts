import {
  mouseBody,
  mouseBox,
  mouseButton,
  mouseParts,
  sideButtons,
  wheel,
  wheelSlot,
} from '../../../ui/widgets/pictures/mouse.ts';
import { mirrored, pathThrough, pillPath, pointsAlong } from '../../../ui/widgets/pictures/outline.ts';
import { signs } from '../../../ui/widgets/pictures/signs.ts';
import { darker, withOpacity, group, lighter, line, path, picture, type Markup } from '../kit/drawing.ts';
import { cushion, bump, sumOfReliefs } from '../kit/relief.ts';
import { drawLight, sampleSurface } from '../kit/lighting.ts';
import { finishOn } from './materials.ts';
import { contour, moulded } from './moulded.ts';
import { edgeOfHole } from './sockets.ts';

const colour = '#2c2d35';

/** Draws the computer's mouse, to whose buttons and wheel keys can be mapped. */
export const mouse = (): string =>
  picture(mouseBox, (paints) => {
    const outline = pathThrough(mouseBody);
    const surface = sampleSurface(
      sumOfReliefs(cushion(pointsAlong(mouseBody, 8), 64, 40), bump([500, 250], [90, 130], 16)),
      { x: 396, y: 0, width: 208, height: 348 },
      2,
    );
    /** A dark line with a bright lower edge. */
    const groove = (d: string): Markup =>
      path(d, { ...line(withOpacity('#ffffff', 0.16), 1.4), transform: 'translate(0 1.2)' }) +
      path(d, line(withOpacity('#000000', 0.8), 1.6));
    const pill = ({ at, width, height }: typeof wheel, margin: number, fill: string): Markup =>
      path(pillPath(at, width + margin, height + margin), { fill });
    const treads = Array.from({ length: 11 }, (_, index) => `M489 ${53 + 5 * index}H511`).join('');
    return [
      ...sideButtons.map((button) => moulded(paints, button, colour, 7)),
      path(outline, { fill: colour, ...contour }),
      group(
        { 'clip-path': paints.clip(path(outline, {})) },
        drawLight(surface, () => finishOn('satin', colour)),
        groove(pathThrough(mouseButton)),
        groove(pathThrough(mirrored(mouseButton))),
      ),
      path(
        outline,
        line(
          paints.gradientDown(withOpacity('#ffffff', 0.55), [0.4, withOpacity('#ffffff', 0.12)], '#ffffff00'),
        ),
      ),
      pill(wheelSlot, 2.6, edgeOfHole(paints, colour)),
      pill(wheelSlot, 0, paints.gradientDown('#010102', '#0c0d10', '#1d1e23')),
      ...[mouseParts.MS_WHEEL_UP!, mouseParts.MS_WHEEL_DOWN!].map(({ at, sign }) =>
        path(sign!.path, { ...line('#8e9099', 2), transform: `translate(${at.join(' ')})` }),
      ),
      pill(
        wheel,
        0,
        paints.gradientDown(
          '#050506',
          [0.2, darker(colour, 0.2)],
          [0.42, lighter(colour, 0.4)],
          [0.7, colour],
          '#050506',
        ),
      ),
      group(
        { 'clip-path': paints.clip(path(pillPath(wheel.at, wheel.width, wheel.height), {})) },
        path(treads, line(withOpacity('#000000', 0.7), 2)),
      ),
      path(signs.PS!, {
        ...line(withOpacity('#000000', 0.5), 2.4),
        transform: 'translate(500 268) scale(1.7)',
      }),
      path(signs.PS!, {
        ...line(withOpacity('#ffffff', 0.3), 1.4),
        transform: 'translate(500 268) scale(1.7)',
      }),
    ].join('');
  });
