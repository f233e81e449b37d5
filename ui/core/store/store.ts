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
import { commitField } from '../utils/fields.ts';
import { toPlain } from '../utils/to-plain.ts';
import { bridge } from '../platform.ts';

const replica = reactive(defaultState()) as RootState;
const state = readonly(replica) as RootState;

/** The player's newest changes, each until the main side has applied it. */
const optimisticMutations = shallowReactive<AnyMutation[]>([]);

const deviceIdOf = ({ payload }: AnyMutation): unknown => (isRecord(payload) ? payload.deviceId : payload);

/** The state that all views see: the replica with the optimistic mutations applied. */
const optimisticState = computed((): AppState => {
  if (!optimisticMutations.length) return state.AppModel;
  // Mutations change device records in place, so those that they concern are copied.
  const changedIds = new Set(optimisticMutations.map(deviceIdOf));
  const Devices = state.AppModel.Devices.map((device) =>
    changedIds.has(device.deviceId) ? { ...device } : device,
  );
  const changedState = { ...state.AppModel, Devices };
  for (const mutation of optimisticMutations) applyMutation(changedState, mutation);
  return changedState;
});

const cachedGetters = Object.fromEntries(
  Object.entries(getters).map(([name, read]) => [name, computed(() => read(optimisticState.value))]),
);

/** Mutations after which the pages can show another profile. */
const profileSwitches = new Set<string>([
  'SET_DEVICEID_PROFILEINDEX_APPMODEL',
  'UPDATE_DEVICE_APPMODEL',
  'REMOVE_DEVICEID_BY_ID_APPMODEL',
] satisfies MutationName[]);

function updateReplica(mutation: AnyMutation): void {
  const isForCurrentDevice = deviceIdOf(mutation) === state.AppModel.CurrentDeviceId;
  // What is being typed is committed before the profile that it belongs to is replaced. With optimistic mutations, the
  // pages may already show the next profile.
  if (isForCurrentDevice && profileSwitches.has(mutation.mutation) && !optimisticMutations.length)
    commitField();
  applyMutation(replica.AppModel, mutation);
}

/**
 * The page's replica of the main side's state. Actions are sent to the main side, whose mutations change the replica.
 */
export const store = {
  state,
  getters: proxyRefs(cachedGetters) as unknown as Getters,

  dispatch<Action extends ActionName>(action: Action, ...[payload]: ActionArguments<Action>): void {
    bridge.send('StoreDispatchRequest', { action, payload: toPlain(payload) });
  },

  /** Resolves when the replica holds the change. */
  dispatchPromise<Action extends ActionName>(
    action: Action,
    ...[payload]: ActionArguments<Action>
  ): Promise<void> {
    return bridge.ask('StoreDispatchPromiseRequest', { action, payload: toPlain(payload) });
  },

  /** Dispatches an action and shows its change at once. For settings of the program itself. */
  set<Action extends ActionName>(action: Action, ...payload: ActionArguments<Action>): void {
    store.dispatch(action, ...payload);
    void store.applyOptimistically(action, ...payload);
  },

  /** Shows a change of the player's at once. Call after the request that makes the main side apply the same change. */
  async applyOptimistically<Action extends ActionName>(
    action: Action,
    ...[payload]: ActionArguments<Action>
  ): Promise<void> {
    const mutation = mutationFor({ action, payload: toPlain(payload) })!;
    optimisticMutations.push(mutation);
    await store.settled().catch(() => undefined);
    optimisticMutations.splice(optimisticMutations.indexOf(mutation), 1);
  },

  /** Resolves when the replica holds the changes of all earlier requests. */
  settled: (): Promise<void> => bridge.ask('StoreSettledRequest'),
};

/** Loads the main side's state and follows its changes. Call once, before the first view is created. */
export async function connectStore(): Promise<void> {
  // Mutations can arrive before the state that they build on has been assigned. They are applied after it.
  const earlyMutations: AnyMutation[] = [];
  let receive = (mutation: AnyMutation): void => void earlyMutations.push(mutation);
  bridge.on('StoreMutationNotice', (mutation) => receive(mutation));
  replica.AppModel = (await bridge.ask('StoreConnectRequest')).AppModel;
  receive = updateReplica;
  earlyMutations.forEach(receive);
}
