import { neutralControls, changeControls, type Controls, type Stick } from './controls.ts';
import { codeOf, keyOf, mappingOffset, type KeyLayout } from './keys.ts';

/** The directions of a stick: up, down, left and right, and then the diagonals from up left to down right. */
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
/** The codes that push the left stick in these directions. */
const leftStick = [21, 22, 23, 24, 44, 45, 46, 47];
const rightStick = [25, 26, 27, 28, 48, 49, 29, 30];
/** The codes of the D-pad's diagonals. */
const diagonals: Readonly<Record<number, readonly string[]>> = {
  40: ['Up', 'Left'],
  41: ['Up', 'Right'],
  42: ['Under', 'Left'],
  43: ['Under', 'Right'],
};

const pushStick = (stick: Stick, codes: readonly number[], directionCodes: readonly number[]): Stick =>
  codes.reduce((position, code) => directions[directionCodes.indexOf(code)] ?? position, stick);

/**
 * Returns the controls as games see them, with the keys mapped as the profile says. Keys that act as a keyboard or a
 * mouse are left out.
 */
export function mapControls(controls: Controls, profile: Uint8Array, layout: KeyLayout): Controls {
  const { pressed, ls, rs, LeftTrigger, RightTrigger } = controls;
  const isMapped = (key: string): boolean => (profile[mappingOffset(key, layout)]! & 1) === 1;
  const pressedKeys = [...pressed].filter((key) => codeOf(key, layout));
  const codes = pressedKeys.filter(isMapped).flatMap((key) => {
    const offset = mappingOffset(key, layout) + 1;
    return [...profile.subarray(offset, offset + 3)];
  });
  const ownControls: Controls = {
    ...neutralControls,
    pressed: new Set(pressedKeys.filter((key) => !isMapped(key))),
    ls: pushStick(ls, codes, leftStick),
    rs: pushStick(rs, codes, rightStick),
    LeftTrigger: isMapped('L2') ? 0 : LeftTrigger,
    RightTrigger: isMapped('R2') ? 0 : RightTrigger,
  };
  const press = codes.flatMap((code) => diagonals[code] ?? keyOf(code, layout) ?? []);
  return changeControls(ownControls, { press });
}
