import { getFeature, isFeatureEnabled } from '#ui/core/store/device-features.ts';
import { kindOf, type KeyKind } from '../keys/key-kinds.ts';
import type { DialogModel } from './dialog-models.ts';
import type { KeyEntry } from './key-entry.ts';
import { isStickDirection } from './offered-keys.ts';

/** The tabs of the dialog for mapping a key, named by the keys of their texts. */
export type KeyTab = KeyKind | 'StickDirectionMapping' | 'Macro';

/** If a key has targets of several kinds, the first of their tabs in this list opens. */
const openingOrder: readonly KeyTab[] = ['Mouse', 'Keyboard', 'Numpad', 'StickDirectionMapping', 'Buttons'];

function tabOf(target: string): KeyTab {
  const hasStickTab = isFeatureEnabled('StickDirectionMapping') && isStickDirection(target);
  return hasStickTab ? 'StickDirectionMapping' : kindOf(target);
}

/** The tab in which a key's targets or its macro can be seen. Undefined if it has neither. */
export function currentTab(targets: readonly string[], macro: KeyEntry['macro']): KeyTab | undefined {
  if (macro?.steps.length) return 'Macro';
  const tabs = targets.map(tabOf);
  return openingOrder.find((tab) => tabs.includes(tab));
}

export function tabsFor({ macro }: KeyEntry, model: DialogModel): KeyTab[] {
  const tabs: KeyTab[] = [...model.tabs];
  if (isFeatureEnabled('StickDirectionMapping')) tabs.push('StickDirectionMapping');
  if (macro) tabs.push('Macro');
  const allowed = getFeature('MappingTabs');
  return allowed ? tabs.filter((tab) => allowed.includes(tab)) : tabs;
}
