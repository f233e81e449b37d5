import { getFeature, isFeatureEnabled } from '#ui/core/store/device-features.ts';
import { kindOf, type KeyKind } from '../keys/key-kinds.ts';
import type { DialogModel } from './dialog-models.ts';
import type { KeyEntry } from './key-entry.ts';
import { isStickDirection } from './offered-keys.ts';

/** A tab of the dialog in which the player maps a key. Its name is also the key of its title in the translations. */
export type KeyTab = KeyKind | 'StickDirectionMapping' | 'Macro';

/** If a key has targets in several tabs, the tab that comes first in this list opens. */
const openingOrder: readonly KeyTab[] = ['Mouse', 'Keyboard', 'Numpad', 'StickDirectionMapping', 'Buttons'];

function tabOf(target: string): KeyTab {
  const hasStickTab = isFeatureEnabled('StickDirectionMapping') && isStickDirection(target);
  return hasStickTab ? 'StickDirectionMapping' : kindOf(target);
}

/** The tab that shows the macro or the targets of a key. Undefined for a key without a mapping. */
export function currentTab(targets: readonly string[], macro: KeyEntry['macro']): KeyTab | undefined {
  if (macro?.steps.length) return 'Macro';
  const tabs = targets.map(tabOf);
  return openingOrder.find((tab) => tabs.includes(tab));
}

/** The tabs that a model offers for a key. Keys without a `macro` entry can't have macros. */
export function tabsFor({ macro }: KeyEntry, model: DialogModel): KeyTab[] {
  const tabs: KeyTab[] = [...model.tabs];
  if (isFeatureEnabled('StickDirectionMapping')) tabs.push('StickDirectionMapping');
  if (macro) tabs.push('Macro');
  const allowedTabs = getFeature('MappingTabs');
  return allowedTabs ? tabs.filter((tab) => allowedTabs.includes(tab)) : tabs;
}
