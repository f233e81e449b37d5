import { changeControls, type Controls } from '../controls.ts';

/** Keys with consecutive codes, and the code of the first one. */
const codeRanges: [first: number, names: string][] = [
  [0, 'CIR CRO TRI SQU L1 L2 L3 R1 R2 R3 Sel Sta Left Right Up Under'],
  [36, 'FL1 FR1 T1 T2 T3 C1 C2 C3 C4 Camera'],
];
const codes = new Map(
  codeRanges.flatMap(([first, names]) =>
    names.split(' ').map((name, index) => [name, first + index] as const),
  ),
);
const names = new Map([...codes].map(([name, code]) => [code, name]));

export const codeOf = (key: string): number | undefined => codes.get(key);
export const keyOf = (code: number): string | undefined => names.get(code);

/**
 * Returns the controls as games see them. `targetsOf` returns the codes of the keys that a key acts as, or undefined if
 * it isn't mapped.
 */
export function mapControls(controls: Controls, targetsOf: (code: number) => number[] | undefined): Controls {
  const targets = new Map([...controls.pressed].map((key) => [key, targetsOf(codeOf(key) ?? -1)]));
  const unmappedKeys = [...controls.pressed].filter((key) => !targets.get(key));
  const ownControls = {
    ...controls,
    pressed: new Set(unmappedKeys),
    LeftTrigger: unmappedKeys.includes('L2') ? controls.LeftTrigger : 0,
    RightTrigger: unmappedKeys.includes('R2') ? controls.RightTrigger : 0,
  };
  const press = [...targets.values()].flatMap((codes = []) => codes.flatMap((code) => names.get(code) ?? []));
  return changeControls(ownControls, { press });
}
