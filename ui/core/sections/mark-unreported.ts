import { getCurrentInstance, onMounted, onUpdated, watchEffect, type ComponentInternalInstance } from 'vue';

/**
 * Returns one value for each part of the profile that a view shows: whether the controller has reported that part, or
 * undefined if the controller doesn't have it.
 */
type ReadReported = () => readonly (boolean | undefined)[];

/**
 * For each view, the functions that it has passed to `markUnreported`. It can call that several times, for different
 * parts of the profile.
 */
const readersOfViews = new WeakMap<ComponentInternalInstance, ReadReported[]>();

/**
 * The top-level elements of a view: from its first node to the last one, which Vue calls the anchor. Without an anchor,
 * the view has a single element.
 */
function* rootElementsOf({ subTree }: ComponentInternalInstance): Generator<Element> {
  const firstNode = subTree.el as Node | null;
  const lastNode = subTree.anchor ?? firstNode;
  for (let node = firstNode; node; node = node.nextSibling) {
    if (node instanceof Element) yield node;
    if (node === lastNode) return;
  }
}

/** True if nothing that a view shows was reported yet. False if the controller has none of these parts. */
function isWaitingForReport(readers: readonly ReadReported[]): boolean {
  const areReported = readers.flatMap((read) => read());
  return areReported.includes(false) && !areReported.includes(true);
}

/**
 * Marks the current view with `data-unreported` as long as it only shows default values, because the controller has not
 * reported any others. `base.css` dims marked views.
 */
export function markUnreported(readReported: ReadReported): void {
  const view = getCurrentInstance();
  if (!view) return;
  const earlierReaders = readersOfViews.get(view);
  if (earlierReaders) {
    // The view's first call sets the mark for all parts. It only reads this list once the view is mounted.
    earlierReaders.push(readReported);
    return;
  }
  const readers = [readReported];
  readersOfViews.set(view, readers);

  const updateMark = (): void => {
    const isMarked = isWaitingForReport(readers);
    for (const element of rootElementsOf(view)) element.toggleAttribute('data-unreported', isMarked);
  };
  onMounted(() => watchEffect(updateMark));
  // An update of the view can have replaced its elements by new ones, which have no mark yet.
  onUpdated(updateMark);
}
