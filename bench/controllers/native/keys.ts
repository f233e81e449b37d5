import { changeControls, type Controls } from '../controls.ts';

/** Rows of keys with consecutive codes. `first` is the code of the first key in a row. */
const codeRanges: [first: number, names: string][] = [
  [0, 'CIR CRO TRI SQU L1 L2 L3 R1 R2 R3 Sel Sta Left Right Up Under'],
  [36, 'FL1 FR1 T1 T2 T3 C1 C2 C3 C4 Camera'],
];
const codesByKey = new Map(
  codeRanges.flatMap(([first, names]) =>
    names.split(' ').map((name, index) => [name, first + index] as const),
  ),
);
const keysByCode = new Map([...codesByKey].map(([key, code]) => [code, key]));

/** Returns the native library's code of a key. Undefined if the library doesn't know the key. */
export const codeOf = (key: string): number | undefined => codesByKey.get(key);
export const keyOf = (code: number): string | undefined => keysByCode.get(code);

/**
 * Returns the controls as games see them: a mapped key presses other keys instead of itself. `findTargets` returns the
 * codes of these keys, or undefined if the key isn't mapped.
 */
export function mapNativeControls(
  heldControls: Controls,
  findTargets: (keyCode: number) => number[] | undefined,
): Controls {
  const unmappedKeys = new Set<string>();
  const targetKeys: string[] = [];
  for (const key of heldControls.pressed) {
    const code = codeOf(key);
    const targetCodes = code === undefined ? undefined : findTargets(code);
    if (targetCodes) targetKeys.push(...targetCodes.map(keyOf).filter((target) => target !== undefined));
    else unmappedKeys.add(key);
  }
  const unmappedControls = {
    ...heldControls,
    pressed: unmappedKeys,
    // A pulled trigger is also a pressed key. If that key is mapped, games see the trigger released.
    LeftTrigger: unmappedKeys.has('L2') ? heldControls.LeftTrigger : 0,
    RightTrigger: unmappedKeys.has('R2') ? heldControls.RightTrigger : 0,
  };
  return changeControls(unmappedControls, { press: targetKeys });
}
