import { computed, proxyRefs, reactive, readonly, shallowReactive } from 'vue';
import { isRecord } from '#common/plain-data.ts';
import { getters, type Getters } from '#common/store/getters.ts';
import {
  applyMutation,
  mutationFor,
  type ActionArguments,
  type ActionName,
  type AnyMutation,
  type MutationName,
} from '#common/store/mutations.ts';
import { defaultState, type AppState, type RootState } from '#common/store/state.ts';
import { leaveField } from '../utils/fields.ts';
import { toPlain } from '../utils/to-plain.ts';
import { bridge } from '../platform.ts';

const replica = reactive(defaultState()) as RootState;
const state = readonly(replica) as RootState;

/** What the player has just set, as long as the main side may not have heard of it. */
const wishes = shallowReactive<AnyMutation[]>([]);

const deviceOf = ({ payload }: AnyMutation): unknown => (isRecord(payload) ? payload.deviceId : payload);

/** All views see the copy through them: whatever the player does next builds on what they have done. */
const seen = computed((): AppState => {
  if (!wishes.length) return state.AppModel;
  const changing = new Set(wishes.map(deviceOf));
  const Devices = state.AppModel.Devices.map((one) => (changing.has(one.deviceId) ? { ...one } : one));
  const ahead = { ...state.AppModel, Devices };
  for (const wish of wishes) applyMutation(ahead, wish);
  return ahead;
});

const cachedGetters = Object.fromEntries(
  Object.entries(getters).map(([name, read]) => [name, computed(() => read(seen.value))]),
);

/** These can put another profile on the screen. */
const turning = new Set<string>([
  'SET_DEVICEID_PROFILEINDEX_APPMODEL',
  'UPDATE_DEVICE_APPMODEL',
  'REMOVE_DEVICEID_BY_ID_APPMODEL',
] satisfies MutationName[]);

function takeNews(change: AnyMutation): void {
  const isOfCurrent = deviceOf(change) === state.AppModel.CurrentDeviceId;
  // What is being typed is meant for what is there now.
  if (isOfCurrent && turning.has(change.mutation) && !wishes.length) leaveField();
  applyMutation(replica.AppModel, change);
}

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

  /** For what the player sets in the program itself. */
  set<Action extends ActionName>(action: Action, ...payload: ActionArguments<Action>): void {
    store.dispatch(action, ...payload);
    void store.foresee(action, ...payload);
  },

  /** Call after asking the main side for a change that the player has made: it is seen at once. */
  async foresee<Action extends ActionName>(
    action: Action,
    ...[payload]: ActionArguments<Action>
  ): Promise<void> {
    const wish = mutationFor({ action, payload: toPlain(payload) })!;
    wishes.push(wish);
    await store.settled().catch(() => undefined);
    wishes.splice(wishes.indexOf(wish), 1);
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
  take = takeNews;
  early.forEach(take);
}
