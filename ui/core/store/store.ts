import { computed, proxyRefs, reactive, readonly, shallowReactive } from 'vue';
import { isPlainObject } from '#common/plain-data.ts';
import { getters, type Getters } from '#common/store/getters.ts';
import {
  applyMutation,
  mutationFor,
  type ActionArguments,
  type ActionName,
  type MutationMessage,
  type MutationName,
} from '#common/store/mutations.ts';
import { defaultState, type AppState, type RootState } from '#common/store/state.ts';
import { commitFormField } from '../utils/fields.ts';
import { toPlain } from '../utils/to-plain.ts';
import { bridge } from '../platform.ts';

const replica = reactive(defaultState()) as RootState;
const state = readonly(replica) as RootState;

/**
 * The player's newest changes, which the pages show without waiting for the main side. Each is removed when the replica
 * holds what the main side made of it.
 */
const optimisticMutations = shallowReactive<MutationMessage[]>([]);

/** The controller that a mutation changes. The payload is either an object with its id, or the id itself. */
const deviceIdOf = ({ payload }: MutationMessage): unknown =>
  isPlainObject(payload) ? payload.deviceId : payload;

/** What all views see: the replica with the optimistic mutations applied. */
const optimisticState = computed((): AppState => {
  if (!optimisticMutations.length) return state.AppModel;
  // Mutations change devices in place, so they get copies of the replica's devices.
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

/** The mutations after which the pages can show another profile than before. */
const profileSwitches = new Set<string>([
  'SET_DEVICEID_PROFILEINDEX_APPMODEL',
  'UPDATE_DEVICE_APPMODEL',
  'REMOVE_DEVICEID_BY_ID_APPMODEL',
] satisfies MutationName[]);

/** Applies a change of the main side's store to the replica. */
function updateReplica(message: MutationMessage): void {
  const isForCurrentDevice = deviceIdOf(message) === state.AppModel.CurrentDeviceId;
  const canSwitchProfile = isForCurrentDevice && profileSwitches.has(message.mutation);
  // With optimistic mutations, the pages can already show the new profile.
  const arePagesAhead = optimisticMutations.length > 0;
  // What the player is typing belongs to the profile that is shown, so it is saved before the pages show another one.
  if (canSwitchProfile && !arePagesAhead) commitFormField();
  applyMutation(replica.AppModel, message);
}

/** Views read `getters`. Actions are sent to the main side, whose mutations then change the replica. */
export const store = {
  state,
  getters: proxyRefs(cachedGetters) as unknown as Getters,

  dispatch<Action extends ActionName>(action: Action, ...[payload]: ActionArguments<Action>): void {
    bridge.send('StoreDispatchRequest', { action, payload: toPlain(payload) });
  },

  /** Like `dispatch`, but resolves when the replica holds the change. */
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

  /**
   * Shows a change at once. Call right after the request that makes the main side apply the same change. The action
   * must not change anything inside an object of the state or of a device, as the replica has the same object. It has
   * to replace that object.
   */
  async applyOptimistically<Action extends ActionName>(
    action: Action,
    ...[payload]: ActionArguments<Action>
  ): Promise<void> {
    const mutation = mutationFor({ action, payload: toPlain(payload) })!;
    optimisticMutations.push(mutation);
    await store.settled().catch(() => undefined);
    optimisticMutations.splice(optimisticMutations.indexOf(mutation), 1);
  },

  /** Resolves when the replica holds all changes that the page's earlier requests have caused. */
  settled: (): Promise<void> => bridge.ask('StoreSettledRequest'),
};

/** Fetches the main side's state, and then follows its changes. Call once, before the first view exists. */
export async function connectStore(): Promise<void> {
  // Mutations that arrive before the state are applied after it. It does no harm if the state already contains them.
  const earlyMutations: MutationMessage[] = [];
  let handleMutation = (mutation: MutationMessage): void => void earlyMutations.push(mutation);
  bridge.on('StoreMutationNotice', (mutation) => handleMutation(mutation));
  const { AppModel } = await bridge.ask('StoreConnectRequest');
  replica.AppModel = AppModel;
  handleMutation = updateReplica;
  earlyMutations.forEach(updateReplica);
}
