import { bodyOf, faceKeysOf } from './bodies.ts';
import { circlePath, pillPath } from './outline.ts';

/** The plane without the parts that stand out from the shell, as an even-odd outline. */
export function aroundKeys(assetsFolder: string): string {
  const body = bodyOf(assetsFolder);
  return [
    'M0 0H1000V720H0Z',
    circlePath(body.leftStick, body.cap + 7),
    circlePath(body.rightStick, body.cap + 7),
    circlePath(body.dPad, body.reach + 6),
    circlePath(body.home, body.homeKey),
    ...faceKeysOf(body).map(([, at]) => circlePath(at, body.faceKey + 1)),
    ...Object.values(body.smallKeys).map((at) => pillPath(at, 20, 11)),
  ].join('');
}
