import { getters, type Getters } from '#common/store/getters.ts';
import {
  applyMutation,
  mutationFor,
  type ActionArguments,
  type ActionName,
  type ActionRequest,
  type MutationMessage,
  type MutationName,
  type MutationPayload,
} from '#common/store/mutations.ts';
import { defaultState, type RootState } from '#common/store/state.ts';

type Subscriber = (mutation: MutationMessage) => void;

/** The main side's state. Change it only by actions and mutations, as the page's replica misses any other change. */
class AppStore {
  state: RootState = defaultState();
  /** Worked out from the current state each time they are read. */
  readonly getters = {} as Getters;
  readonly #subscribers: Subscriber[] = [];

  constructor() {
    for (const [name, read] of Object.entries(getters))
      Object.defineProperty(this.getters, name, { enumerable: true, get: () => read(this.state.AppModel) });
  }

  /** Runs an action. All subscribers have been called when this function returns. */
  dispatch<Action extends ActionName>(action: Action, ...[payload]: ActionArguments<Action> | []): void {
    this.dispatchAny({ action, payload });
  }

  /** Runs an action that a page has requested. An unknown action is ignored. */
  dispatchAny(request: ActionRequest): void {
    const mutation = mutationFor(request);
    if (mutation) this.#apply(mutation);
  }

  /** Applies a mutation to the state. Only for mutations that no action causes. */
  commit<Name extends MutationName>(mutation: Name, payload: MutationPayload<Name>): void {
    this.#apply({ mutation, payload });
  }

  /** Calls the subscriber after each change of the state. */
  subscribe(subscriber: Subscriber): void {
    this.#subscribers.push(subscriber);
  }

  /**
   * Changes the state, and tells the subscribers. The state gets a copy of the payload, as the caller may change the
   * payload later.
   */
  #apply(mutation: MutationMessage): void {
    applyMutation(this.state.AppModel, structuredClone(mutation));
    for (const subscriber of this.#subscribers) subscriber(mutation);
  }
}

export const appStore = new AppStore();
