import { bodyOf } from './bodies.ts';
import { circlePath, mirrored, pathThrough, pillPath, type Point } from './outline.ts';

interface KeyShape {
  /** Where a marker or a leader line meets the key. */
  at: Point;
  outline: string;
}

/** The face keys by the directions in which they lie. */
export const faceKeys = { TRI: [0, -1], SQU: [-1, 0], CIR: [1, 0], CRO: [0, 1] } as const;
const arrows = { Up: [0, -1], Left: [-1, 0], Right: [1, 0], Under: [0, 1] } as const;

const away = ([x, y]: Point, [dx, dy]: Point, distance: number): Point => [
  x + dx * distance,
  y + dy * distance,
];

/** The share of an arm's length that is half its width. */
export const armWidth = 0.3;

/** One arm of the D-pad, with its tip pointing to the middle. */
function armPath([x, y]: Point, [dx, dy]: Point, reach: number): string {
  const half = reach * armWidth;
  const corner = (along: number, aside: number): string =>
    `${x + dx * along - dy * aside} ${y + dy * along + dx * aside}`;
  return `M${x} ${y}L${[corner(half, half), corner(reach, half), corner(reach, -half), corner(half, -half)].join('L')}Z`;
}

/** All keys on an edition's front, by the names that profiles use. */
export function keyShapes(assetsFolder: string): Record<string, KeyShape> {
  const body = bodyOf(assetsFolder);
  const shapes: Record<string, KeyShape> = {};
  const circle = (name: string, at: Point, r: number): void => {
    shapes[name] = { at, outline: circlePath(at, r) };
  };
  const pair = (left: string, right: string, at: Point, points: readonly Point[]): void => {
    shapes[left] = { at: [1000 - at[0], at[1]], outline: pathThrough(mirrored(points)) };
    shapes[right] = { at, outline: pathThrough(points) };
  };

  pair('L1', 'R1', [651, 205], body.bumper);
  pair('L2', 'R2', body.looseTrigger ? [641, 146] : [641, 188], body.looseTrigger ?? body.trigger);
  circle('L3', body.leftStick, body.cap);
  circle('R3', body.rightStick, body.cap);
  circle('PS', body.home, body.homeKey);
  for (const [name, way] of Object.entries(faceKeys))
    circle(name, away(body.faceKeys, way, body.spread), body.faceKey);
  for (const [name, way] of Object.entries(arrows))
    shapes[name] = {
      at: away(body.dPad, way, body.reach * 0.75),
      outline: armPath(body.dPad, way, body.reach),
    };
  for (const [name, at] of Object.entries(body.smallKeys))
    shapes[name] = { at, outline: pillPath(at, 18, 9) };
  for (const [name, at] of Object.entries(body.topKeys)) shapes[name] = { at, outline: pillPath(at, 28, 12) };
  return shapes;
}
