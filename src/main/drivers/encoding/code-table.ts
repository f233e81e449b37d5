/** Names with consecutive codes, separated by spaces, and the code of the first one. */
export type CodeRun = readonly [firstCode: number, names: string];

/** Converts names to codes and back. Unknown ones give undefined, as 0 can be the code of a key. */
export interface CodeTable {
  code(name: string): number | undefined;
  name(code: number): string | undefined;
}

/**
 * Creates the table for runs of codes: `codeTable([4, 'A B'])` gives A the code 4 and B the code 5. If several names
 * have the same code, it's converted to the first of them.
 */
export function codeTable(...runs: CodeRun[]): CodeTable {
  const codesByName = new Map<string, number>();
  const namesByCode = new Map<number, string>();
  for (const [firstCode, names] of runs)
    names.split(' ').forEach((name, index) => {
      const code = firstCode + index;
      codesByName.set(name, code);
      if (!namesByCode.has(code)) namesByCode.set(code, name);
    });
  return { code: (name) => codesByName.get(name), name: (code) => namesByCode.get(code) };
}
