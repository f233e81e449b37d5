import { reactive, watch } from 'vue';
import { Bus, onBus, type ButtonHint } from '#ui/core/messages/buses.ts';
import { store } from '#ui/core/store/store.ts';

type SlotKey = ButtonHint['key'];

export interface HintSlot extends ButtonHint {
  text: string;
  /** A hold is going on. */
  pressed: boolean;
}

const empty = (key: SlotKey): HintSlot => ({ key, show: false, text: '', pressed: false });

export const simulateKey = (key: string): void => void Bus.emit('onGamepadKeyPressDown', { key });
export const useHint = (slot: HintSlot): void => simulateKey(slot.simulateKey ?? slot.key);

/**
 * For the bottom bar: pages fill these slots, and a press or a long enough hold of the slot's button
 * reaches them as the key that they named.
 */
export function hintSlots(): HintSlot[] {
  const slots = reactive([empty('X'), empty('Y'), empty('Options')]);
  const holds = new Map<string, ReturnType<typeof setTimeout>>();
  const shownSlot = (key: string): HintSlot | undefined =>
    slots.find((slot) => slot.show && slot.key === key);

  function endHold(key: string): void {
    clearTimeout(holds.get(key));
    holds.delete(key);
    const slot = slots.find((one) => one.key === key);
    if (slot) slot.pressed = false;
  }

  function hold(slot: HintSlot): void {
    if (holds.has(slot.key)) return;
    slot.pressed = true;
    const finish = (): void => {
      endHold(slot.key);
      useHint(slot);
    };
    holds.set(slot.key, setTimeout(finish, slot.longPressDuration));
  }

  onBus('ShowButtonTips', (hint) => {
    endHold(hint.key);
    const slot = slots.find(({ key }) => key === hint.key);
    if (slot)
      Object.assign(slot, { simulateKey: undefined, longPressDuration: 0, ...empty(hint.key), ...hint });
  });
  onBus('onGamepadKeyPressDown', ({ key }) => {
    const slot = shownSlot(key);
    if (slot?.longPressDuration) hold(slot);
    else if (slot?.simulateKey) simulateKey(slot.simulateKey);
    else return undefined;
    return false;
  });
  onBus('onGamepadKeyPressUp', ({ key }) => endHold(key));
  // The release of a key that is held while the window loses the focus never arrives.
  watch(
    () => store.getters.isFocused,
    () => slots.forEach(({ key }) => endHold(key)),
  );
  return slots;
}
