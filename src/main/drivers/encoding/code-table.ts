/** Names that have consecutive codes, after the code of the first. */
export type Run = readonly [first: number, names: string];

/** Turns names into codes and back. What it doesn't know is undefined: 0 can be the code of a key. */
export interface CodeTable {
  code(name: string): number | undefined;
  name(code: number): string | undefined;
}

/** Of several names for a code, the first one is read. */
export function codeTable(...runs: Run[]): CodeTable {
  const codes = new Map<string, number>();
  const names = new Map<number, string>();
  for (const [first, run] of runs)
    run.split(' ').forEach((name, index) => {
      codes.set(name, first + index);
      if (!names.has(first + index)) names.set(first + index, name);
    });
  return { code: (name) => codes.get(name), name: (code) => names.get(code) };
}
