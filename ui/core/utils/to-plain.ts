import { toRaw, unref } from 'vue';

/**
 * A deep copy without Vue's proxies and refs, which can't be sent to the main side. Computed values and watchers that
 * call this don't notice later changes inside reactive objects.
 */
export function toPlain<Value>(value: Value): Value {
  const raw: unknown = toRaw(unref(value));
  if (Array.isArray(raw)) return raw.map((item) => toPlain(item)) as Value;
  // Unlike `isPlainObject`, this is false for dates and maps.
  const isObjectWithNames = Object.prototype.toString.call(raw) === '[object Object]';
  // Numbers, texts, dates and bytes can be sent as they are.
  if (!isObjectWithNames) return raw as Value;
  const plain: Record<string, unknown> = {};
  for (const [name, item] of Object.entries(raw as object)) plain[name] = toPlain(item);
  return plain as Value;
}
