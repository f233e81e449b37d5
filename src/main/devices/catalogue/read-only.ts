/** The same data, but with everything in it read-only. */
export type DeepReadonly<T> = T extends object ? { readonly [Key in keyof T]: DeepReadonly<T[Key]> } : T;

/** Copies data of the catalogue, so that the caller can change the copy. */
export const copyOf = <T>(data: DeepReadonly<T>): T => structuredClone(data) as T;
