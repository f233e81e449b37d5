import type { AppState } from './state.ts';

/**
 * One change of the state. The page asks for the row's action; the main side runs it, then both sides
 * apply the mutation of the same row.
 */
interface Row<Payload, Action> {
  action: Action;
  apply(state: AppState, payload: Payload): void;
  /** The state file is written after this mutation. */
  persisted?: boolean;
}

export const row = <Payload, const Action extends string | undefined>(
  action: Action,
  apply: (state: AppState, payload: Payload) => void,
  options: { persisted?: boolean } = {},
): Row<Payload, Action> => ({ action, apply, ...options });

export const persisted = { persisted: true };
