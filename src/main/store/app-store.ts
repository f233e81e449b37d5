import { getters, type Getters } from '#common/store/getters.ts';
import {
  applyMutation,
  mutationFor,
  type ActionArguments,
  type ActionName,
  type AnyDispatch,
  type AnyMutation,
  type MutationName,
  type MutationPayload,
} from '#common/store/mutations.ts';
import { defaultState, type AppState, type RootState } from '#common/store/state.ts';

type Subscriber = (mutation: AnyMutation) => void;

/** The program's state. The page has a replica of it. All changes have to go through this store, so that both agree. */
class AppStore {
  state: RootState = defaultState();
  readonly getters: Getters;
  readonly #subscribers: Subscriber[] = [];

  constructor() {
    const currentState = (): AppState => this.state.AppModel;
    const properties = Object.entries(getters).map(([name, read]) => [
      name,
      { enumerable: true, get: () => read(currentState()) },
    ]);
    this.getters = Object.defineProperties({}, Object.fromEntries(properties)) as Getters;
  }

  /** Changes the state. When this returns, all subscribers have been called. */
  dispatch<Action extends ActionName>(action: Action, ...[payload]: ActionArguments<Action> | []): void {
    this.dispatchAny({ action, payload });
  }

  /** Runs an action that the page has requested. An unknown one is ignored. */
  dispatchAny(request: AnyDispatch): void {
    const mutation = mutationFor(request);
    if (mutation) this.#apply(mutation);
  }

  /** Applies a mutation directly. Only for mutations without an action. */
  commit<Name extends MutationName>(mutation: Name, payload: MutationPayload<Name>): void {
    this.#apply({ mutation, payload });
  }

  subscribe(subscriber: Subscriber): void {
    this.#subscribers.push(subscriber);
  }

  /**
   * The state gets a copy of the payload. If the caller changed its own object later, the state would otherwise change
   * without the subscribers.
   */
  #apply(mutation: AnyMutation): void {
    applyMutation(this.state.AppModel, structuredClone(mutation));
    for (const subscriber of this.#subscribers) subscriber(mutation);
  }
}

export const appStore = new AppStore();
