import type { AppState } from './state.ts';

/**
 * One way to change the state. The page requests it by the name of its action. The main side then applies the mutation,
 * and sends it to the page, which applies it to its replica.
 */
interface Mutation<Payload, Action> {
  /** Mutations without an action can't be requested. */
  action: Action;
  apply(state: AppState, payload: Payload): void;
  /** True if the state file has to be written after this mutation. */
  persisted?: boolean;
}

export const defineMutation = <Payload, const Action extends string | undefined>(
  action: Action,
  apply: (state: AppState, payload: Payload) => void,
  options: { persisted?: boolean } = {},
): Mutation<Payload, Action> => ({ action, apply, ...options });

export const persisted = { persisted: true };
