export type DeepReadonly<T> = T extends object ? { readonly [Key in keyof T]: DeepReadonly<T[Key]> } : T;

/** Copies a part of the catalogue for callers that change what they get. */
export const copyOf = <T>(data: DeepReadonly<T>): T => structuredClone(data) as T;
