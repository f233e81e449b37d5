import { computed, nextTick, onScopeDispose, ref, watch, type Ref } from 'vue';
import { t } from '#ui/locales/i18n.ts';
import { customSlotName, slotName, type NumberedSlot } from '#ui/core/store/slot-names.ts';
import { getFeature } from '#ui/core/store/device-features.ts';
import { saveSetting } from '#ui/core/messages/save-edits.ts';
import { store } from '#ui/core/store/store.ts';
import { utf8Length, formatProfileNameToAllowLength } from '#ui/core/utils/profile-name.ts';

export function useProfileNameEdit(slot: Ref<NumberedSlot>, field: Ref<HTMLInputElement | null>) {
  function maxBytes(): number {
    return getFeature('ProfileNameLength') ?? 32;
  }
  const isEditing = ref(false);
  const text = ref('');

  const currentName = computed(() => slotName(store.getters.getCurrentDevice, slot.value));
  watch(isEditing, (editing) => store.dispatch('setEditing', editing));
  onScopeDispose(() => store.dispatch('setEditing', false));

  async function startEditing(): Promise<void> {
    text.value = currentName.value;
    isEditing.value = true;
    await nextTick();
    field.value?.select();
  }

  function readTypedName(): string {
    // `text` lacks what an input method is still composing, such as the last syllable of a Korean name.
    const fieldText = field.value?.value ?? text.value;
    return formatProfileNameToAllowLength(fieldText.trim(), maxBytes());
  }

  function saveName(): void {
    if (!isEditing.value) return;
    isEditing.value = false;
    const device = store.getters.getCurrentDevice;
    if (!device) return;
    const typedName = readTypedName();
    // Also keeps a default name that the controller came with. Otherwise, an empty name would replace it below.
    const isUnchanged = typedName === currentName.value;
    if (isUnchanged) return;

    // An empty name is shown as the default name, in the language of the program.
    const defaultName = t('ProfileTitle', [slot.value]);
    const newName = typedName === defaultName ? '' : typedName;
    const isAlreadyStored = newName === customSlotName(device, slot.value);
    if (isAlreadyStored) return;
    saveSetting({ deviceId: device.deviceId, slot: slot.value }, 'ProfileName', newName);
  }

  /** Shortens a name that is too long, just before the cursor. Call whenever the player has typed something. */
  function limitLength(event: Event): void {
    // The text must not change while an input method composes it. Afterwards, `v-model` sends another event.
    if ((event as InputEvent).isComposing) return;
    const input = event.target as HTMLInputElement;
    const cursor = input.selectionEnd ?? input.value.length;
    const textBefore = input.value.slice(0, cursor);
    const textAfter = input.value.slice(cursor);
    const bytesForTextBefore = maxBytes() - utf8Length(textAfter);
    const keptTextBefore = formatProfileNameToAllowLength(textBefore, bytesForTextBefore);
    if (keptTextBefore === textBefore) return;
    text.value = keptTextBefore + textAfter;
    // If the view changed the field later, the cursor would move to its end.
    input.value = text.value;
    input.setSelectionRange(keptTextBefore.length, keptTextBefore.length);
  }

  return { isEditing, text, currentName, startEditing, saveName, limitLength };
}
