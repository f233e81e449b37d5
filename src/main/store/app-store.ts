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

type Subscriber = (change: AnyMutation) => void;

/** The copy of the state that counts. Everything that changes it goes through here. */
class AppStore {
  state: RootState = defaultState();
  readonly getters: Getters;
  readonly #subscribers: Subscriber[] = [];

  constructor() {
    const current = (): AppState => this.state.AppModel;
    this.getters = Object.defineProperties(
      {},
      Object.fromEntries(
        Object.entries(getters).map(([name, read]) => [
          name,
          { enumerable: true, get: () => read(current()) },
        ]),
      ),
    ) as Getters;
  }

  /** The mutation has been applied, and every subscriber told, when this returns. */
  dispatch<Action extends ActionName>(action: Action, ...[payload]: ActionArguments<Action> | []): void {
    this.dispatchAny({ action, payload });
  }

  /** For wishes from outside: an unknown action changes nothing. */
  dispatchAny(wish: AnyDispatch): void {
    const change = mutationFor(wish);
    if (change) this.#apply(change);
  }

  /** For the changes that have no action. */
  commit<Name extends MutationName>(mutation: Name, payload: MutationPayload<Name>): void {
    this.#apply({ mutation, payload });
  }

  subscribe(subscriber: Subscriber): void {
    this.#subscribers.push(subscriber);
  }

  /** The state gets a copy: what the caller does with its own later, no page would hear of. */
  #apply(change: AnyMutation): void {
    applyMutation(this.state.AppModel, structuredClone(change));
    for (const subscriber of this.#subscribers) subscriber(change);
  }
}

export const appStore = new AppStore();
