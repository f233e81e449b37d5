import { getCurrentInstance, onMounted, watchEffect, type ComponentInternalInstance } from 'vue';

/** Of each part that a view shows, whether the controller has told it; undefined when it has none. */
type Told = () => readonly (boolean | undefined)[];

const parts = new WeakMap<ComponentInternalInstance, Told[]>();

/** From the first node of a view to its last. */
function* elementsOf({ subTree: { el, anchor } }: ComponentInternalInstance): Generator<Element> {
  for (let node = el as Node | null; node; node = node === (anchor ?? el) ? null : node.nextSibling)
    if (node instanceof Element) yield node;
}

/** Marks a view of which the controller has told nothing: what it shows then is only what is usual. */
export function markUntold(told: Told): void {
  const view = getCurrentInstance();
  if (!view) return;
  const known = parts.get(view);
  if (known) return void known.push(told);
  const all = [told];
  parts.set(view, all);
  onMounted(() =>
    watchEffect(() => {
      const answers = all.flatMap((one) => one());
      const isUntold = answers.includes(false) && !answers.includes(true);
      for (const element of elementsOf(view)) element.toggleAttribute('data-untold', isUntold);
    }),
  );
}
