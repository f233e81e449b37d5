import { bodyOf, faceKeysOf } from '../../../ui/widgets/pictures/bodies.ts';
import { faceLetters } from '../../../ui/widgets/pictures/key-shapes.ts';
import type { Markup, Paints } from '../kit/drawing.ts';
import { dPad } from './d-pad.ts';
import type { Edition } from './editions.ts';
import { faceKey, homeKey, smallKey, topKey } from './keys.ts';
import { panelColour } from './panels.ts';
import { glass, lightRecesses } from './recesses.ts';
import { shell } from './shell.ts';
import { shoulders } from './shoulders.ts';
import { stick } from './stick.ts';

/** All that stands out of the face. */
function controls(paints: Paints, folder: string, edition: Edition): Markup {
  const body = bodyOf(folder);
  const ground = panelColour(folder, edition);
  return [
    homeKey(paints, body.home, body.homeKey, ground, edition),
    ...Object.entries({ ...body.smallKeys, ...body.tinyKeys }).map(([name, at]) =>
      smallKey(paints, at, name, ground, edition),
    ),
    dPad(paints, body, edition),
    ...faceKeysOf(body).map(([name, at]) => faceKey(paints, at, body.faceKey, faceLetters[name], edition)),
    stick(paints, body.leftStick, body.cap, edition),
    stick(paints, body.rightStick, body.cap, edition),
  ].join('');
}

/** A whole controller. A still one has nothing laid over it, so its own lights and screen are on. */
export function front(paints: Paints, folder: string, edition: Edition, isStill: boolean): Markup {
  const body = bodyOf(folder);
  return [
    shoulders(paints, body, edition),
    ...Object.values(body.topKeys).map((at) => topKey(paints, at, edition)),
    shell(paints, folder, body, edition),
    lightRecesses(folder, edition, isStill),
    glass(paints, folder, edition, isStill),
    controls(paints, folder, edition),
  ].join('');
}
