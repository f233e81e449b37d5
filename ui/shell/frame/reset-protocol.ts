import { nextTick } from 'vue';
import type { OperationResult } from '#common/records/reports.ts';
import { i18n, t, type MessageKey } from '#ui/locales/i18n.ts';
import { log } from '#ui/core/logger.ts';
import { Bus, EventBus, type ResetHolder } from '#ui/core/messages/buses.ts';
import { store } from '#ui/core/store/store.ts';
import { hasSeveralSlots } from '#ui/core/store/slot-names.ts';
import { waitFor } from './waiting.ts';

/** Names the slot only where there are several. */
export function slotText(withSlot: MessageKey, without: MessageKey): string {
  const hasSlots = hasSeveralSlots(store.getters.getCurrentDevice);
  return hasSlots ? t(withSlot, [store.getters.getCurrentProfileIndex]) : t(without);
}

const nextFrame = (): Promise<number> => new Promise((resolve) => requestAnimationFrame(resolve));

/** The text that tells how it went; by then the pages show the new values. */
async function outcome(answers: readonly Promise<OperationResult>[]): Promise<string> {
  // Until the last answer comes, the controller can go to another slot.
  const success = slotText('ResetToDefaultSuccessful', 'ResetToDefaultSuccessfulWithoutIndex');
  const results = await Promise.all(answers);
  const failure = results.find(({ success }) => !success);
  if (failure || !results.length) return i18n.translate(failure?.messageKey ?? 'ResetToDefaultFailed');
  await nextTick();
  await nextFrame();
  await nextFrame();
  return success;
}

/** The page on screen resets its part of the current profile, and the user hears how it went. */
export async function resetPage(): Promise<void> {
  const holder: ResetHolder = { answers: [] };
  Bus.emit('ResetPageSetting', holder);
  try {
    EventBus.emit('ShowMsg', await waitFor(outcome(holder.answers)));
  } catch (error) {
    log.error('reset failed', error);
    EventBus.emit('ShowMsg', t('ResetToDefaultFailed'));
  }
}
