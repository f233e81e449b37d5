import { bodyOf, faceKeysOf } from './bodies.ts';
import { smallKey } from './key-shapes.ts';
import { circlePath, pillPath } from './outline.ts';

/** The area in which lights glow, as SVG path data: everything but sticks and keys. Fill it with the rule "evenodd". */
export function pathAroundKeys(assetsFolder: string): string {
  const body = bodyOf(assetsFolder);
  const wholePlane = 'M0 0H1000V720H0Z';
  // Each hole is a little larger than its key or stick, as there is a gap around them. Only the home key has no gap.
  return [
    wholePlane,
    circlePath(body.leftStick, body.capRadius + 7),
    circlePath(body.rightStick, body.capRadius + 7),
    circlePath(body.dPad, body.armLength + 6),
    circlePath(body.home, body.homeKeyRadius),
    ...faceKeysOf(body).map(([, middle]) => circlePath(middle, body.faceKeyRadius + 1)),
    ...Object.values(body.smallKeys).map((middle) =>
      pillPath(middle, smallKey.width + 1.6, smallKey.height + 1.6),
    ),
  ].join('');
}
