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
  img: string;
  /** How many tabs its page has. */
  subMenu: number;
}

interface SectionMenu {
  entries: ComputedRef<MenuEntry[]>;
  /** The section on screen. */
  current: ComputedRef<Section | undefined>;
  /** The open tab of the section on screen, counted from 1. */
  openTab: { number: number };
  choose(section: Section): void;
  /** Moves to a neighbour; undefined at the end of the menu. */
  step(by: 1 | -1): Section | undefined;
}

/** The sections of the current model whose pages can be opened. */
export function sectionMenu(): SectionMenu {
  const route = useRoute();
  const router = useRouter();
  const productType = computed(() => store.getters.getCurrentDevice?.productType ?? '');

  const entries = computed(() => {
    const hidden = getFeature('HiddenMenus') ?? [];
    const isShown = (name: Section): boolean =>
      hasPage(productType.value, name) && !hidden.includes(`/${name}`);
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

  /** Sections replace each other, so that going back leads to the overview. */
  function choose(section: Section): void {
    if (section === current.value) Bus.emit('ToggleSubMenu');
    else void router.replace(`/${productType.value}/profileInfo/${section}`);
  }

  function step(by: 1 | -1): Section | undefined {
    const place = entries.value.findIndex(({ name }) => name === current.value);
    const next = entries.value[place + by]?.name;
    if (next) choose(next);
    return next;
  }

  return { entries, current, openTab, choose, step };
}
