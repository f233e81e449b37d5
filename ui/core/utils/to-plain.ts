import { toRaw, unref } from 'vue';

/**
 * A deep copy without Vue's proxies and refs, which can't be sent to the main side. The copying isn't tracked: a
 * computed value or a watcher that calls this function doesn't notice later changes to the original.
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
