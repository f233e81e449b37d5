/** Names with consecutive codes, separated by spaces, and the code of the first one. */
export type Run = readonly [first: number, names: string];

/** Converts names to codes and back. Unknown ones give undefined, as 0 can be the code of a key. */
export interface CodeTable {
  code(name: string): number | undefined;
  name(code: number): string | undefined;
}

/** If several names have the same code, it's converted to the first of them. */
export function codeTable(...runs: Run[]): CodeTable {
  const codes = new Map<string, number>();
  const names = new Map<number, string>();
  for (const [first, run] of runs)
    run.split(' ').forEach((name, index) => {
      const code = first + index;
      codes.set(name, code);
      if (!names.has(code)) names.set(code, name);
    });
  return { code: (name) => codes.get(name), name: (code) => names.get(code) };
}
