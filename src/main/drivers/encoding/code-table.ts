/** Names of keys that have consecutive codes, separated by spaces. */
export type CodeRun = readonly [firstCode: number, names: string];

/** Converts the names of keys to the codes that a controller stores, and back. */
export interface CodeTable {
  /** Returns the code of a key. Undefined for an unknown name, as 0 can be the code of a real key. */
  code(name: string): number | undefined;
  name(code: number): string | undefined;
}

/** `codeTable([4, 'A B'])` gives A the code 4 and B the code 5. A code with several names is read as the first name. */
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
