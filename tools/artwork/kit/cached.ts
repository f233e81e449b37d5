/** All results so far, by their key as JSON. */
const results = new Map<string, unknown>();

/** Calls `make` only once for each key, and then returns the same result. For work that many pictures share. */
export function cached<Result>(key: unknown, make: () => Result): Result {
  const jsonKey = JSON.stringify(key);
  if (!results.has(jsonKey)) results.set(jsonKey, make());
  return results.get(jsonKey) as Result;
}
