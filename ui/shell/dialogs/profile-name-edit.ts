import { computed, nextTick, onScopeDispose, ref, watch, type Ref } from 'vue';
import { t } from '#ui/locales/i18n.ts';
import { customName, slotName, type NumberedSlot } from '#ui/core/store/slot-names.ts';
import { getFeature } from '#ui/core/store/device-features.ts';
import { saveMember } from '#ui/core/messages/save-edits.ts';
import { store } from '#ui/core/store/store.ts';
import { utf8Length, formatProfileNameToAllowLength } from '#ui/core/utils/profile-name.ts';

/** For the text field in which the player renames a slot. */
export function useProfileNameEdit(slot: Ref<NumberedSlot>, field: Ref<HTMLInputElement | null>) {
  const maxBytes = (): number => getFeature('ProfileNameLength') ?? 32;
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

  function saveName(): void {
    if (!isEditing.value) return;
    isEditing.value = false;
    const device = store.getters.getCurrentDevice;
    const number = slot.value;
    // Read from the field: `text` lacks what an input method is still composing, such as the last Korean syllable.
    const fieldText = field.value?.value ?? text.value;
    const typedName = formatProfileNameToAllowLength(fieldText.trim(), maxBytes());
    // The default name is stored as an empty one, so that it changes with the language.
    const newName = typedName === t('ProfileTitle', [number]) ? '' : typedName;
    // Some controllers come with the default name stored as a custom one. It is only saved if the player changes it.
    const isChanged = newName !== customName(device, number) && typedName !== slotName(device, number);
    if (device && isChanged) saveMember({ deviceId: device.deviceId, slot: number }, 'ProfileName', newName);
  }

  /**
   * Shortens the text before the cursor when the name gets longer than the controller can store. The text after the
   * cursor was there before, and stays.
   */
  function limitLength(event: Event): void {
    // While an input method composes a character, its text must not be changed.
    if ((event as InputEvent).isComposing) return;
    const input = event.target as HTMLInputElement;
    const cursor = input.selectionEnd ?? input.value.length;
    const [textBefore, textAfter] = [input.value.slice(0, cursor), input.value.slice(cursor)];
    const shortened = formatProfileNameToAllowLength(textBefore, maxBytes() - utf8Length(textAfter));
    if (shortened === textBefore) return;
    input.value = text.value = shortened + textAfter;
    input.setSelectionRange(shortened.length, shortened.length);
  }

  return { isEditing, text, currentName, startEditing, saveName, limitLength };
}
