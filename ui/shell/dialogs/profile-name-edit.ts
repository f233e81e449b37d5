import { computed, nextTick, onScopeDispose, ref, watch, type Ref } from 'vue';
import { t } from '#ui/locales/i18n.ts';
import { ownName, slotName, type NumberedSlot } from '#ui/core/store/slot-names.ts';
import { getFeature } from '#ui/core/store/device-features.ts';
import { saveMember } from '#ui/core/messages/save-edits.ts';
import { store } from '#ui/core/store/store.ts';
import { bytesOf, formatProfileNameToAllowLength } from '#ui/core/utils/profile-name.ts';

/** The name that is typed for a slot. */
export function profileNameEdit(slot: Ref<NumberedSlot>, field: Ref<HTMLInputElement | null>) {
  const mostBytes = (): number => getFeature('ProfileNameLength') ?? 32;
  const isEditing = ref(false);
  const text = ref('');

  const name = computed(() => slotName(store.getters.getCurrentDevice, slot.value));
  watch(isEditing, (editing) => store.dispatch('setEditing', editing));
  onScopeDispose(() => store.dispatch('setEditing', false));

  async function start(): Promise<void> {
    text.value = name.value;
    isEditing.value = true;
    await nextTick();
    field.value?.select();
  }

  /** The default name is stored as none, so that it follows the language. */
  function commit(): void {
    if (!isEditing.value) return;
    isEditing.value = false;
    const number = slot.value;
    // With what an input method still works on, such as the last syllable of a Korean name.
    const whole = field.value?.value ?? text.value;
    const typed = formatProfileNameToAllowLength(whole.trim(), mostBytes());
    const next = typed === t('ProfileTitle', [number]) ? '' : typed;
    const device = store.getters.getCurrentDevice;
    // Some controllers come with the default name as their own.
    if (device && next !== ownName(device, number) && typed !== slotName(device, number))
      saveMember({ deviceId: device.deviceId, slot: number }, 'ProfileName', next);
  }

  /** Typing stops when the controller has no more room. What stands behind the cursor was there before. */
  function limit(event: Event): void {
    // An input method still works on it.
    if ((event as InputEvent).isComposing) return;
    const input = event.target as HTMLInputElement;
    const cursor = input.selectionEnd ?? input.value.length;
    const [typed, rest] = [input.value.slice(0, cursor), input.value.slice(cursor)];
    const kept = formatProfileNameToAllowLength(typed, mostBytes() - bytesOf(rest));
    if (kept === typed) return;
    input.value = text.value = kept + rest;
    input.setSelectionRange(kept.length, kept.length);
  }

  return { isEditing, text, name, start, commit, limit };
}
