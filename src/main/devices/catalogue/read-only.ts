export type DeepReadonly<T> = T extends object ? { readonly [Key in keyof T]: DeepReadonly<T[Key]> } : T;

/** Callers change what they are given; the catalogue stays as it is. */
export const copyOf = <T>(data: DeepReadonly<T>): T => structuredClone(data) as T;
