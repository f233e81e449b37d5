import { computed, nextTick, onScopeDispose, ref, watch, type Ref } from 'vue';
import { t } from '#ui/locales/i18n.ts';
import { ownName, type NumberedSlot } from '#ui/core/store/slot-names.ts';
import { getFeature } from '#ui/core/store/device-features.ts';
import { saveMember } from '#ui/core/messages/save-edits.ts';
import { store } from '#ui/core/store/store.ts';
import { formatProfileNameToAllowLength } from '#ui/core/utils/profile-name.ts';

/** The name that is typed for a slot. */
export function profileNameEdit(slot: Ref<NumberedSlot>, field: Ref<HTMLInputElement | null>) {
  const isEditing = ref(false);
  const text = ref('');

  const defaultName = computed(() => t('ProfileTitle', [slot.value]));
  const own = computed(() => ownName(store.getters.getCurrentDevice, slot.value));
  const name = computed(() => own.value || defaultName.value);
  // What was typed for one slot must not become another's name.
  watch(slot, () => (isEditing.value = false));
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
    const typed = formatProfileNameToAllowLength(text.value.trim(), getFeature('ProfileNameLength') ?? 32);
    const next = typed === defaultName.value ? '' : typed;
    const deviceId = store.getters.getCurrentDevice?.deviceId;
    if (deviceId && next !== own.value) saveMember({ deviceId, slot: slot.value }, 'ProfileName', next);
  }

  /** Typing stops where the controller has no more room. */
  function limit(): void {
    text.value = formatProfileNameToAllowLength(text.value, getFeature('ProfileNameLength') ?? 32);
  }

  return { isEditing, text, name, start, commit, limit };
}
