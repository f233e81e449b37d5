import { bodyOf } from '../../../ui/widgets/pictures/bodies.ts';
import { faceKeys } from '../../../ui/widgets/pictures/key-shapes.ts';
import type { Point } from '../../../ui/widgets/pictures/outline.ts';
import { ellipse, faint, type Markup, type Paints } from '../kit/drawing.ts';
import { dPad, faceKey, homeKey, smallKey, stick, topKey } from './controls.ts';
import type { Edition } from './editions.ts';
import { panelColour } from './panels.ts';
import { glass, lightRecesses } from './recesses.ts';
import { shell, shoulders } from './shell.ts';

const labels = { TRI: 'Y', SQU: 'X', CIR: 'B', CRO: 'A' } as const;

/** All that stands out of the face. */
function controls(paints: Paints, folder: string, edition: Edition): Markup {
  const body = bodyOf(folder);
  const ground = panelColour(folder, edition);
  const face = Object.entries(faceKeys).map(([name, [x, y]]) => {
    const at: Point = [body.faceKeys[0] + x * body.spread, body.faceKeys[1] + y * body.spread];
    return faceKey(paints, at, body.faceKey, labels[name as keyof typeof labels], edition);
  });
  return [
    homeKey(paints, body.home, body.homeKey, ground, edition),
    ...Object.entries(body.smallKeys).map(([name, at]) => smallKey(paints, at, name, ground, edition)),
    dPad(paints, body.dPad, body.reach, edition),
    ...face,
    stick(paints, body.leftStick, body.cap, edition),
    stick(paints, body.rightStick, body.cap, edition),
  ].join('');
}

const groundShadow = (paints: Paints): Markup =>
  ellipse([500, 502], [196, 9], { fill: paints.round([0.5, 0.5], 0.5, faint('#000000', 0.34), '#00000000') });

/** A whole controller. A still one has nothing laid over it, so its own lights and screen are on. */
export function front(paints: Paints, folder: string, edition: Edition, isStill: boolean): Markup {
  const body = bodyOf(folder);
  return [
    groundShadow(paints),
    shoulders(paints, body, edition, isStill),
    ...Object.values(body.topKeys).map((at) => topKey(paints, at, edition)),
    shell(paints, folder, body, edition),
    lightRecesses(folder, edition, isStill),
    glass(paints, folder, edition, isStill),
    controls(paints, folder, edition),
  ].join('');
}
