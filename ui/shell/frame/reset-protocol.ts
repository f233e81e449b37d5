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
async function outcome(answer: Promise<OperationResult> | undefined): Promise<string> {
  const result = await answer;
  if (!result?.success) return i18n.translate(result?.messageKey ?? 'ResetToDefaultFailed');
  Bus.emit('RequireSync');
  await nextTick();
  await nextFrame();
  await nextFrame();
  return slotText('ResetToDefaultSuccessful', 'ResetToDefaultSuccessfulWithoutIndex');
}

/** The page on screen resets its part of the current profile, and the user hears how it went. */
export async function resetPage(): Promise<void> {
  const holder: ResetHolder = {};
  Bus.emit('ResetPageSetting', holder);
  try {
    EventBus.emit('ShowMsg', await waitFor(outcome(holder.promise)));
  } catch (error) {
    log.error('reset failed', error);
    EventBus.emit('ShowMsg', t('ResetToDefaultFailed'));
  }
}
