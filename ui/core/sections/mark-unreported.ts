import { getCurrentInstance, onMounted, watchEffect, type ComponentInternalInstance } from 'vue';

/**
 * For each part of the profile that a view shows: whether the controller has reported its values. Undefined if the
 * controller doesn't have that part.
 */
type ReportStates = () => readonly (boolean | undefined)[];

const statesOfViews = new WeakMap<ComponentInternalInstance, ReportStates[]>();

/** The top-level elements of a view, from its first node to its last. */
function* rootElementsOf({ subTree }: ComponentInternalInstance): Generator<Element> {
  const firstNode = subTree.el as Node | null;
  const lastNode = subTree.anchor ?? firstNode;
  for (let node = firstNode; node; node = node.nextSibling) {
    if (node instanceof Element) yield node;
    if (node === lastNode) return;
  }
}

/**
 * Marks the current view with the attribute `data-unreported` while the controller has not reported anything that the view
 * shows. Its values are only defaults then, so `base.css` dims them.
 */
export function markUnreported(states: ReportStates): void {
  const view = getCurrentInstance();
  if (!view) return;
  const earlierStates = statesOfViews.get(view);
  if (earlierStates) {
    // The view is being watched already, as it shows several parts of the profile.
    earlierStates.push(states);
    return;
  }
  const viewStates = [states];
  statesOfViews.set(view, viewStates);

  const updateMark = (): void => {
    const areReported = viewStates.flatMap((readStates) => readStates());
    const isNothingReported = areReported.includes(false) && !areReported.includes(true);
    for (const element of rootElementsOf(view)) element.toggleAttribute('data-unreported', isNothingReported);
  };
  onMounted(() => watchEffect(updateMark));
}
