import { nextTick } from 'vue';
import type { OperationResult } from '#common/records/reports.ts';
import { i18n, t, type MessageKey } from '#ui/locales/i18n.ts';
import { log } from '#ui/core/logger.ts';
import { Bus, EventBus, type ResetHolder } from '#ui/core/messages/buses.ts';
import { store } from '#ui/core/store/store.ts';
import { hasSeveralSlots } from '#ui/core/store/slot-names.ts';
import { showLoaderDuring } from './window-loader.ts';

/** Returns a text that names the open slot, or the other text for controllers with a single slot. */
export function slotText(textWithSlot: MessageKey, textWithoutSlot: MessageKey): string {
  const hasSlots = hasSeveralSlots(store.getters.getCurrentDevice);
  return hasSlots ? t(textWithSlot, [store.getters.getCurrentProfileIndex]) : t(textWithoutSlot);
}

const nextFrame = (): Promise<number> => new Promise((resolve) => requestAnimationFrame(resolve));

/** Resolves to the message for the player, once the pages show the values after the reset. */
async function resultMessage(pendingResults: readonly Promise<OperationResult>[]): Promise<string> {
  // Created before waiting, as the controller can switch to another slot in the meantime.
  const successMessage = slotText('ResetToDefaultSuccessful', 'ResetToDefaultSuccessfulWithoutIndex');
  const results = await Promise.all(pendingResults);
  const failure = results.find(({ success }) => !success);
  if (failure || !results.length) return i18n.translate(failure?.messageKey ?? 'ResetToDefaultFailed');
  await nextTick();
  await nextFrame();
  await nextFrame();
  return successMessage;
}

/** Resets the part of the profile that the open page shows, and tells the player the result. */
export async function resetPage(): Promise<void> {
  const holder: ResetHolder = { answers: [] };
  Bus.emit('ResetPageSetting', holder);
  try {
    EventBus.emit('ShowMsg', await showLoaderDuring(resultMessage(holder.answers)));
  } catch (error) {
    log.error('reset failed', error);
    EventBus.emit('ShowMsg', t('ResetToDefaultFailed'));
  }
}
