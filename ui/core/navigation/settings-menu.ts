import { computed, reactive, watch, type ComputedRef } from 'vue';
import { useRoute, useRouter } from 'vue-router';
import { Bus, onBus } from '../messages/buses.ts';
import { getFeature } from '../store/device-features.ts';
import { store } from '../store/store.ts';
import { hasPage } from '../tables/pages.ts';
import { settingsPages, type SettingsPage } from '../tables/products.ts';
import { currentProduct } from '../store/current-product.ts';

interface MenuEntry {
  name: SettingsPage;
  text: (typeof settingsPages)[SettingsPage]['text'];
  img: string;
  /** The page's number of tabs. */
  subMenu: number;
}

interface SettingsMenu {
  entries: ComputedRef<MenuEntry[]>;
  /** The open settings page. Undefined on other pages, such as the overview. */
  current: ComputedRef<SettingsPage | undefined>;
  /** The open tab of the current page, counted from 1. */
  openTab: { number: number };
  /** Opens a settings page. If it is open already, switches to its next tab. */
  choose(page: SettingsPage): void;
  /** Opens the next or previous page of the menu, and returns its name. At the end of the menu, returns undefined. */
  step(by: 1 | -1): SettingsPage | undefined;
}

export function useSettingsMenu(): SettingsMenu {
  const route = useRoute();
  const router = useRouter();
  const productType = computed(() => store.getters.getCurrentDevice?.productType ?? '');

  const entries = computed(() => {
    // The catalogue of controllers can hide pages of a model. It lists their paths, such as "/motion".
    const hiddenPaths = getFeature('HiddenMenus') ?? [];
    const isShown = (page: SettingsPage): boolean =>
      hasPage(productType.value, page) && !hiddenPaths.includes(`/${page}`);
    const tabCounts = currentProduct.value.Menus;
    const pages = Object.keys(tabCounts) as SettingsPage[];
    return pages.filter(isShown).map((name) => ({ name, subMenu: tabCounts[name]!, ...settingsPages[name] }));
  });
  const current = computed(() => entries.value.find(({ name }) => route.path.endsWith(`/${name}`))?.name);

  const openTab = reactive({ number: 1 });
  watch(
    () => route.path,
    () => (openTab.number = 1),
  );
  onBus('SwitchSubMenu', (number) => void (openTab.number = number));

  function choose(page: SettingsPage): void {
    if (page === current.value) Bus.emit('ToggleSubMenu');
    // Replaces the previous settings page, so that going back leads to the overview.
    else void router.replace(`/${productType.value}/profileInfo/${page}`);
  }

  function step(by: 1 | -1): SettingsPage | undefined {
    // On the overview, this index is -1, so a step forward opens the first page.
    const currentIndex = entries.value.findIndex(({ name }) => name === current.value);
    const neighbour = entries.value[currentIndex + by]?.name;
    if (neighbour) choose(neighbour);
    return neighbour;
  }

  return { entries, current, openTab, choose, step };
}
