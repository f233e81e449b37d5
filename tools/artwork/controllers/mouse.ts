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
import { darker, faint, group, lighter, line, path, picture, type Markup } from '../kit/drawing.ts';
import { cushion, swelling, together } from '../kit/forms.ts';
import { lightOn, surfaceOf } from '../kit/relief.ts';
import { finishOn } from './materials.ts';
import { contour, moulded } from './moulded.ts';
import { lip } from './sockets.ts';

const colour = '#2c2d35';

/** What a key can be mapped to on the computer's mouse. */
export const mouse = (): string =>
  picture(mouseBox, (paints) => {
    const outline = pathThrough(mouseBody);
    const surface = surfaceOf(
      together(cushion(pointsAlong(mouseBody, 8), 64, 40), swelling([500, 250], [90, 130], 16)),
      { x: 396, y: 0, width: 208, height: 348 },
      2,
    );
    const groove = (d: string): Markup =>
      path(d, { ...line(faint('#ffffff', 0.16), 1.4), transform: 'translate(0 1.2)' }) +
      path(d, line(faint('#000000', 0.8), 1.6));
    const pill = ({ at, width, height }: typeof wheel, more: number, fill: string): Markup =>
      path(pillPath(at, width + more, height + more), { fill });
    const treads = Array.from({ length: 11 }, (_, index) => `M489 ${53 + 5 * index}H511`).join('');
    return [
      ...sideButtons.map((button) => moulded(paints, button, colour, 7)),
      path(outline, { fill: colour, ...contour }),
      group(
        { 'clip-path': paints.clip(path(outline, {})) },
        lightOn(surface, () => finishOn('satin', colour)),
        groove(pathThrough(mouseButton)),
        groove(pathThrough(mirrored(mouseButton))),
      ),
      path(outline, line(paints.down(faint('#ffffff', 0.55), [0.4, faint('#ffffff', 0.12)], '#ffffff00'))),
      pill(wheelSlot, 2.6, lip(paints, colour)),
      pill(wheelSlot, 0, paints.down('#010102', '#0c0d10', '#1d1e23')),
      ...[mouseParts.MS_WHEEL_UP!, mouseParts.MS_WHEEL_DOWN!].map(({ at, sign }) =>
        path(sign!.path, { ...line('#8e9099', 2), transform: `translate(${at.join(' ')})` }),
      ),
      pill(
        wheel,
        0,
        paints.down(
          '#050506',
          [0.2, darker(colour, 0.2)],
          [0.42, lighter(colour, 0.4)],
          [0.7, colour],
          '#050506',
        ),
      ),
      group(
        { 'clip-path': paints.clip(path(pillPath(wheel.at, wheel.width, wheel.height), {})) },
        path(treads, line(faint('#000000', 0.7), 2)),
      ),
      path(signs.PS!, { ...line(faint('#000000', 0.5), 2.4), transform: 'translate(500 268) scale(1.7)' }),
      path(signs.PS!, { ...line(faint('#ffffff', 0.3), 1.4), transform: 'translate(500 268) scale(1.7)' }),
    ].join('');
  });
