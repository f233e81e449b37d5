import { toRaw, unref } from 'vue';

/**
 * A deep copy without Vue's wrappers, which the platform cannot send. It reads past Vue's tracking:
 * a computed value or a watcher does not notice later changes of what it copied.
 */
export function toPlain<Value>(value: Value): Value;
export function toPlain(value: unknown): unknown {
  const raw = toRaw(unref(value));
  if (Array.isArray(raw)) return raw.map((item) => toPlain(item));
  if (Object.prototype.toString.call(raw) !== '[object Object]') return raw;
  const plain: Record<string, unknown> = {};
  for (const key of Object.keys(raw as object)) plain[key] = toPlain((raw as typeof plain)[key]);
  return plain;
}
