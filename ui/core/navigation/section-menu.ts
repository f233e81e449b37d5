import { computed, reactive, watch, type ComputedRef } from 'vue';
import { useRoute, useRouter } from 'vue-router';
import { Bus, onBus } from '../messages/buses.ts';
import { getFeature } from '../store/device-features.ts';
import { store } from '../store/store.ts';
import { hasPage } from '../tables/pages.ts';
import { sections, type Section } from '../tables/products.ts';
import { currentProduct } from '../store/current-product.ts';

interface MenuEntry {
  name: Section;
  text: (typeof sections)[Section]['text'];
  /** The name of the section's icon. */
  img: string;
  /** The number of tabs on the section's page. */
  subMenu: number;
}

interface SectionMenu {
  entries: ComputedRef<MenuEntry[]>;
  /** The section whose page is open. Undefined on the overview. */
  current: ComputedRef<Section | undefined>;
  /** The open tab of that page, counted from 1. */
  openTab: { number: number };
  /** Opens the page of a section. If it is open already, it switches to its next tab. */
  choose(section: Section): void;
  /** Opens the next or the previous section. Returns undefined at the end of the menu. */
  step(by: 1 | -1): Section | undefined;
}

/** The menu with the settings sections of the current controller. */
export function useSectionMenu(): SectionMenu {
  const route = useRoute();
  const router = useRouter();
  const productType = computed(() => store.getters.getCurrentDevice?.productType ?? '');

  const entries = computed(() => {
    const hiddenPaths = getFeature('HiddenMenus') ?? [];
    const isShown = (name: Section): boolean =>
      hasPage(productType.value, name) && !hiddenPaths.includes(`/${name}`);
    return Object.entries(currentProduct.value.Menus)
      .map(([name, subMenu]) => ({ name: name as Section, subMenu, ...sections[name as Section] }))
      .filter(({ name }) => isShown(name));
  });
  const current = computed(() => entries.value.find(({ name }) => route.path.endsWith(`/${name}`))?.name);

  const openTab = reactive({ number: 1 });
  watch(
    () => route.path,
    () => (openTab.number = 1),
  );
  onBus('SwitchSubMenu', (number) => void (openTab.number = number));

  function choose(section: Section): void {
    if (section === current.value) Bus.emit('ToggleSubMenu');
    // Replaces the route of the previous section, so that going back leads to the overview.
    else void router.replace(`/${productType.value}/profileInfo/${section}`);
  }

  function step(by: 1 | -1): Section | undefined {
    const currentIndex = entries.value.findIndex(({ name }) => name === current.value);
    const section = entries.value[currentIndex + by]?.name;
    if (section) choose(section);
    return section;
  }

  return { entries, current, openTab, choose, step };
}
