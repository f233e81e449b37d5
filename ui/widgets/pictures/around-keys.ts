import { bodyOf } from './bodies.ts';
import { faceKeys } from './key-shapes.ts';
import { circlePath, pillPath } from './outline.ts';

/** The plane without the parts that stand out from the shell, as an even-odd outline. */
export function aroundKeys(assetsFolder: string): string {
  const body = bodyOf(assetsFolder);
  const [x, y] = body.faceKeys;
  return [
    'M0 0H1000V720H0Z',
    circlePath(body.leftStick, body.cap + 7),
    circlePath(body.rightStick, body.cap + 7),
    circlePath(body.dPad, body.reach + 6),
    circlePath(body.home, body.homeKey),
    ...Object.values(faceKeys).map(([dx, dy]) =>
      circlePath([x + dx * body.spread, y + dy * body.spread], body.faceKey + 1),
    ),
    ...Object.values(body.smallKeys).map((at) => pillPath(at, 20, 11)),
  ].join('');
}
