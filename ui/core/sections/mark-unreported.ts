import { getCurrentInstance, onMounted, watchEffect, type ComponentInternalInstance } from 'vue';

/**
 * For each part of the profile that a view shows: whether the controller has reported its values. Undefined if the
 * controller doesn't have that part.
 */
type ReportStates = () => readonly (boolean | undefined)[];

const statesOfViews = new WeakMap<ComponentInternalInstance, ReportStates[]>();

/** The top-level elements of a view, from its first node to its last. */
function* rootElementsOf({ subTree: { el, anchor } }: ComponentInternalInstance): Generator<Element> {
  const lastNode = anchor ?? el;
  for (let node = el as Node | null; node; node = node === lastNode ? null : node.nextSibling)
    if (node instanceof Element) yield node;
}

/**
 * Marks the current view with the attribute `data-untold` while the controller has not reported anything that the view
 * shows. Its values are only defaults then, so `base.css` dims them.
 */
export function markUnreported(states: ReportStates): void {
  const view = getCurrentInstance();
  if (!view) return;
  const knownStates = statesOfViews.get(view);
  if (knownStates) return void knownStates.push(states);
  const viewStates = [states];
  statesOfViews.set(view, viewStates);
  onMounted(() =>
    watchEffect(() => {
      const isReported = viewStates.flatMap((readStates) => readStates());
      const isNothingReported = isReported.includes(false) && !isReported.includes(true);
      for (const element of rootElementsOf(view)) element.toggleAttribute('data-untold', isNothingReported);
    }),
  );
}
