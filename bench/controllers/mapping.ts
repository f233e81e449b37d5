import { atRest, moved, type Controls, type Stick } from './controls.ts';
import { codeOf, keyOf, mappingAt, type KeyLayout } from './keys.ts';

/** Up, down, left, right, and between them from up left to down right. */
const directions: readonly Stick[] = [
  { x: 0, y: -1 },
  { x: 0, y: 1 },
  { x: -1, y: 0 },
  { x: 1, y: 0 },
  { x: -1, y: -1 },
  { x: 1, y: -1 },
  { x: -1, y: 1 },
  { x: 1, y: 1 },
];
/** The codes of these directions. */
const leftStick = [21, 22, 23, 24, 44, 45, 46, 47];
const rightStick = [25, 26, 27, 28, 48, 49, 29, 30];
/** The D-pad's codes between its keys. */
const diagonals: Readonly<Record<number, readonly string[]>> = {
  40: ['Up', 'Left'],
  41: ['Up', 'Right'],
  42: ['Under', 'Left'],
  43: ['Under', 'Right'],
};

const pushed = (stick: Stick, codes: readonly number[], directionCodes: readonly number[]): Stick =>
  codes.reduce((position, code) => directions[directionCodes.indexOf(code)] ?? position, stick);

/** What games see: the keys as the profile maps them. What acts on a keyboard or mouse is not seen here. */
export function mapped(controls: Controls, profile: Uint8Array, layout: KeyLayout): Controls {
  const { pressed, ls, rs, LeftTrigger, RightTrigger } = controls;
  const isMapped = (key: string): boolean => (profile[mappingAt(key, layout)]! & 1) === 1;
  const known = [...pressed].filter((key) => codeOf(key, layout));
  const codes = known.filter(isMapped).flatMap((key) => {
    const at = mappingAt(key, layout) + 1;
    return [...profile.subarray(at, at + 3)];
  });
  const unmapped: Controls = {
    ...atRest,
    pressed: new Set(known.filter((key) => !isMapped(key))),
    ls: pushed(ls, codes, leftStick),
    rs: pushed(rs, codes, rightStick),
    LeftTrigger: isMapped('L2') ? 0 : LeftTrigger,
    RightTrigger: isMapped('R2') ? 0 : RightTrigger,
  };
  const press = codes.flatMap((code) => diagonals[code] ?? keyOf(code, layout) ?? []);
  return moved(unmapped, { press });
}
