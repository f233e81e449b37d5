import { moved, type Controls } from '../controls.ts';

/** Names that have consecutive codes, after the code of the first. */
const runs: [first: number, names: string][] = [
  [0, 'CIR CRO TRI SQU L1 L2 L3 R1 R2 R3 Sel Sta Left Right Up Under'],
  [36, 'FL1 FR1 T1 T2 T3 C1 C2 C3 C4 Camera'],
];
const codes = new Map(
  runs.flatMap(([first, names]) => names.split(' ').map((name, index) => [name, first + index] as const)),
);
const names = new Map([...codes].map(([name, code]) => [code, name]));

export const codeOf = (key: string): number | undefined => codes.get(key);
export const keyOf = (code: number): string | undefined => names.get(code);

/** What games see of the controls. `targetsOf` tells which keys a key acts as, unless it is not mapped. */
export function mapped(controls: Controls, targetsOf: (code: number) => number[] | undefined): Controls {
  const targets = new Map([...controls.pressed].map((key) => [key, targetsOf(codeOf(key) ?? -1)]));
  const own = [...controls.pressed].filter((key) => !targets.get(key));
  const unmapped = {
    ...controls,
    pressed: new Set(own),
    LeftTrigger: own.includes('L2') ? controls.LeftTrigger : 0,
    RightTrigger: own.includes('R2') ? controls.RightTrigger : 0,
  };
  const press = [...targets.values()].flatMap((codes = []) => codes.flatMap((code) => names.get(code) ?? []));
  return moved(unmapped, { press });
}
