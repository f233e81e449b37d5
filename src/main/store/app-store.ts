import { getters, type Getters } from '#common/store/getters.ts';
import {
  mutations,
  type ActionArguments,
  type ActionName,
  type AnyDispatch,
  type AnyMutation,
} from '#common/store/mutations.ts';
import { defaultState, type AppState, type RootState } from '#common/store/state.ts';

type Subscriber = (mutation: AnyMutation, state: RootState) => void;

const mutationOf = new Map(Object.entries(mutations).map(([name, { action }]) => [action as string, name]));

/** The copy of the state that counts. Everything that changes it goes through `dispatch`. */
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
  dispatchAny({ action, payload }: AnyDispatch): void {
    const mutation = mutationOf.get(action);
    if (mutation) this.#commit({ mutation, payload });
  }

  subscribe(subscriber: Subscriber): void {
    this.#subscribers.push(subscriber);
  }

  #commit(change: AnyMutation): void {
    const { apply } = mutations[change.mutation as keyof typeof mutations];
    (apply as (state: AppState, payload: unknown) => void)(this.state.AppModel, change.payload);
    for (const subscriber of this.#subscribers) subscriber(change, this.state);
  }
}

export const appStore = new AppStore();
