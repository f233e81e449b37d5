import type { AppState } from './state.ts';

/** A change of the state. The main side applies it to the state, and the page to the replica. */
interface Mutation<Payload, Action> {
  /** The name with which the page requests the mutation. Undefined if the page can't request it. */
  action: Action;
  apply(state: AppState, payload: Payload): void;
  /** True if the state has to be saved to its file after the mutation. */
  persisted?: boolean;
}

/** Defines a mutation. The compiler infers the types from the arguments. Without a payload, its type is `void`. */
export const defineMutation = <Payload, const Action extends string | undefined>(
  action: Action,
  apply: (state: AppState, payload: Payload) => void,
  options: { persisted?: boolean } = {},
): Mutation<Payload, Action> => ({ action, apply, ...options });

export const persisted = { persisted: true };
