import { computed, proxyRefs, reactive, readonly } from 'vue';
import { getters, type Getters } from '#common/store/getters.ts';
import {
  applyMutation,
  type ActionArguments,
  type ActionName,
  type AnyMutation,
} from '#common/store/mutations.ts';
import { defaultState, type RootState } from '#common/store/state.ts';
import { toPlain } from '../utils/to-plain.ts';
import { bridge } from '../platform.ts';

const replica = reactive(defaultState()) as RootState;
const state = readonly(replica) as RootState;

const cachedGetters = Object.fromEntries(
  Object.entries(getters).map(([name, read]) => [name, computed(() => read(state.AppModel))]),
);

/** The page's copy of the main side's state. Only the main side changes it, at the wish of an action. */
export const store = {
  state,
  getters: proxyRefs(cachedGetters) as unknown as Getters,

  dispatch<Action extends ActionName>(action: Action, ...[payload]: ActionArguments<Action>): void {
    bridge.send('StoreDispatchRequest', { action, payload: toPlain(payload) });
  },

  /** The copy holds the change when the promise resolves. */
  dispatchPromise<Action extends ActionName>(
    action: Action,
    ...[payload]: ActionArguments<Action>
  ): Promise<void> {
    return bridge.ask('StoreDispatchPromiseRequest', { action, payload: toPlain(payload) });
  },

  /** The copy holds what all earlier requests have changed when the promise resolves. */
  settled: (): Promise<void> => bridge.ask('StoreSettledRequest'),
};

/** Call once, before the first view is made. */
export async function connectStore(): Promise<void> {
  // Changes can arrive before this function hears of the state that they follow.
  const early: AnyMutation[] = [];
  let take = (change: AnyMutation): void => void early.push(change);
  bridge.on('StoreMutationNotice', (change) => take(change));
  replica.AppModel = (await bridge.ask('StoreConnectRequest')).AppModel;
  take = (change) => applyMutation(replica.AppModel, change);
  early.forEach(take);
}
