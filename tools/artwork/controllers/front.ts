import { bodyOf, faceKeysOf } from '../../../ui/widgets/pictures/bodies.ts';
import { faceLetters } from '../../../ui/widgets/pictures/key-shapes.ts';
import type { Markup, SvgDefs } from '../kit/drawing.ts';
import { dPad } from './d-pad.ts';
import type { Edition } from './editions.ts';
import { faceKey, homeKey, smallKey, topKey } from './keys.ts';
import { colourAroundHomeKey } from './panels.ts';
import { glass, shiningLights, unlitLights } from './lights.ts';
import { shell } from './shell.ts';
import { shoulders } from './shoulders.ts';
import { stick } from './stick.ts';

/** Draws the keys and the sticks on the front of a controller. */
function controls(defs: SvgDefs, assetsFolder: string, edition: Edition): Markup {
  const body = bodyOf(assetsFolder);
  const colourAround = colourAroundHomeKey(assetsFolder, edition);
  const keysAroundHomeKey = Object.entries({ ...body.smallKeys, ...body.tinyKeys });
  return [
    homeKey(defs, body, colourAround, edition),
    ...keysAroundHomeKey.map(([name, position]) => smallKey(defs, { position, name }, colourAround, edition)),
    dPad(defs, body, edition),
    ...faceKeysOf(body).map(([name, position]) =>
      faceKey(defs, { position, radius: body.faceKeyRadius, letter: faceLetters[name] }, edition),
    ),
    stick(defs, body.leftStick, body.capRadius, edition),
    stick(defs, body.rightStick, body.capRadius, edition),
  ].join('');
}

/**
 * Draws a controller from the front. `assetsFolder` only decides its shape, and `edition` its colours. If `isLit` is
 * false, lights and screen are off, as pages draw the current ones over such a picture.
 */
export function front(
  defs: SvgDefs,
  assetsFolder: string,
  edition: Edition,
  { isLit }: { isLit: boolean },
): Markup {
  const body = bodyOf(assetsFolder);
  // Later parts cover earlier ones.
  return [
    shoulders(defs, body, edition),
    ...Object.values(body.topKeys).map((position) => topKey(defs, position, edition)),
    shell(defs, assetsFolder, edition),
    isLit ? shiningLights(assetsFolder, edition) : unlitLights(assetsFolder, edition),
    glass(defs, assetsFolder, edition, { isLit }),
    controls(defs, assetsFolder, edition),
  ].join('');
}
