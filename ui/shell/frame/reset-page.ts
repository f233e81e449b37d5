import { nextTick } from 'vue';
import type { OperationResult } from '#common/records/reports.ts';
import { i18n, t, type MessageKey } from '#ui/locales/i18n.ts';
import { log } from '#ui/core/logger.ts';
import { Bus, EventBus, type PageReset } from '#ui/core/messages/buses.ts';
import { store } from '#ui/core/store/store.ts';
import { hasSeveralSlots } from '#ui/core/store/slot-names.ts';
import { showLoaderDuring } from './window-loader.ts';

/** Returns the text that names the open slot, or for controllers with a single slot the text without a name. */
export function slotText(textWithSlot: MessageKey, textWithoutSlot: MessageKey): string {
  const hasSlots = hasSeveralSlots(store.getters.getCurrentDevice);
  return hasSlots ? t(textWithSlot, [store.getters.getCurrentProfileIndex]) : t(textWithoutSlot);
}

function nextFrame(): Promise<number> {
  return new Promise((resolve) => requestAnimationFrame(resolve));
}

async function pagePainted(): Promise<void> {
  await nextTick();
  // The first frame begins just before the page is painted, and the second one after that.
  await nextFrame();
  await nextFrame();
}

/** The message that tells how the reset went. A success is only reported when the page shows the new values. */
async function resultMessage(pendingResults: readonly Promise<OperationResult>[]): Promise<string> {
  // The text is created before the controller answers, as it can switch to another slot in the meantime.
  const successMessage = slotText('ResetToDefaultSuccessful', 'ResetToDefaultSuccessfulWithoutIndex');
  const results = await Promise.all(pendingResults);
  const failure = results.find(({ success }) => !success);
  if (failure) return i18n.translate(failure.messageKey ?? 'ResetToDefaultFailed');
  const hasResetAnything = results.length > 0;
  if (!hasResetAnything) return t('ResetToDefaultFailed');
  await pagePainted();
  return successMessage;
}

/** Resets the settings on the open page to their defaults, and tells the player the result. */
export async function resetPage(): Promise<void> {
  const reset: PageReset = { pendingResults: [] };
  // The listeners send their requests at once, and add the pending results.
  Bus.emit('ResetPageSetting', reset);
  try {
    EventBus.emit('ShowMsg', await showLoaderDuring(resultMessage(reset.pendingResults)));
  } catch (error) {
    log.error('reset failed', error);
    EventBus.emit('ShowMsg', t('ResetToDefaultFailed'));
  }
}
