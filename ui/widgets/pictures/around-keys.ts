import { bodyOf, faceKeysOf } from './bodies.ts';
import { circlePath, pillPath } from './outline.ts';

/**
 * Path data for everything except the sticks and keys that stand out from a controller's shell. Fill it with the rule
 * `evenodd`.
 */
export function aroundKeys(assetsFolder: string): string {
  const body = bodyOf(assetsFolder);
  return [
    'M0 0H1000V720H0Z',
    circlePath(body.leftStick, body.cap + 7),
    circlePath(body.rightStick, body.cap + 7),
    circlePath(body.dPad, body.reach + 6),
    circlePath(body.home, body.homeKey),
    ...faceKeysOf(body).map(([, middle]) => circlePath(middle, body.faceKey + 1)),
    ...Object.values(body.smallKeys).map((middle) => pillPath(middle, 20, 11)),
  ].join('');
}
