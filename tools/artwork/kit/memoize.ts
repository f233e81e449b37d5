/**
 * Returns a function that calls `compute` only once for equal inputs, for slow work that many pictures share. `compute`
 * may depend on nothing but its input.
 */
export function memoize<Input extends object, Result>(
  compute: (input: Input) => Result,
): (input: Input) => Result {
  const results = new Map<string, Result>();
  return (input) => {
    const key = JSON.stringify(input);
    if (!results.has(key)) results.set(key, compute(input));
    return results.get(key) as Result;
  };
}
