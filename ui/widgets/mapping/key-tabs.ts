import { getFeature, isFeatureEnabled } from '#ui/core/store/device-features.ts';
import { kindOf, type KeyKind } from '../keys/key-kinds.ts';
import type { DialogModel } from './dialog-models.ts';
import type { KeyEntry } from './key-entry.ts';
import { isStickDirection } from './offered-keys.ts';

/** By the keys of their texts. */
export type KeyTab = KeyKind | 'StickDirectionMapping' | 'Macro';

/** Where several kinds of targets are mixed, the first of these is shown. */
const order: readonly KeyTab[] = ['Mouse', 'Keyboard', 'Numpad', 'StickDirectionMapping', 'Buttons'];

function tabOf(target: string): KeyTab {
  const isStick = isFeatureEnabled('StickDirectionMapping') && isStickDirection(target);
  return isStick ? 'StickDirectionMapping' : kindOf(target);
}

/** The tab that shows what a key does now. */
export function currentTab(targets: readonly string[], macro: KeyEntry['macro']): KeyTab | undefined {
  if (macro?.steps.length) return 'Macro';
  const tabs = targets.map(tabOf);
  return order.find((tab) => tabs.includes(tab));
}

export function tabsFor({ macro }: KeyEntry, model: DialogModel): KeyTab[] {
  const tabs: KeyTab[] = [...model.tabs];
  if (isFeatureEnabled('StickDirectionMapping')) tabs.push('StickDirectionMapping');
  if (macro) tabs.push('Macro');
  const allowed = getFeature('MappingTabs');
  return allowed ? tabs.filter((tab) => allowed.includes(tab)) : tabs;
}
