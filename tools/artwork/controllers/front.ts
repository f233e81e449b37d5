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

/** Draws everything that stands out of the shell: keys, D-pad and sticks. */
function controls(paints: Paints, folder: string, edition: Edition): Markup {
  const body = bodyOf(folder);
  const background = panelColour(folder, edition);
  return [
    homeKey(paints, body.home, body.homeKey, background, edition),
    ...Object.entries({ ...body.smallKeys, ...body.tinyKeys }).map(([name, at]) =>
      smallKey(paints, at, name, background, edition),
    ),
    dPad(paints, body, edition),
    ...faceKeysOf(body).map(([name, at]) => faceKey(paints, at, body.faceKey, faceLetters[name], edition)),
    stick(paints, body.leftStick, body.cap, edition),
    stick(paints, body.rightStick, body.cap, edition),
  ].join('');
}

/**
 * Draws a controller from the front. If `isLit`, its lights and its screen are on. Otherwise the page lays the current
 * ones over the picture.
 */
export function front(paints: Paints, folder: string, edition: Edition, isLit: boolean): Markup {
  const body = bodyOf(folder);
  return [
    shoulders(paints, body, edition),
    ...Object.values(body.topKeys).map((at) => topKey(paints, at, edition)),
    shell(paints, folder, body, edition),
    lightRecesses(folder, edition, isLit),
    glass(paints, folder, edition, isLit),
    controls(paints, folder, edition),
  ].join('');
}
