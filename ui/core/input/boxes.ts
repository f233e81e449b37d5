import { clamp } from '../utils/numbers.ts';
import { getFocusableEls } from './focus.ts';

export type Box = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;

const limited = ({ left, top, right, bottom }: Box, area: Box): Box => ({
  left: clamp(left, area.left, area.right),
  top: clamp(top, area.top, area.bottom),
  right: clamp(right, area.left, area.right),
  bottom: clamp(bottom, area.top, area.bottom),
});

/** A button or two beside its label, rather than a whole tile. */
const isLine = (box: DOMRect, inner: DOMRect): boolean => box.height < 4 * inner.height;

/** Where an element can be gone to. A tile with others inside is reached by its head, above them. */
export function reachableBox(element: Element): Box {
  const box = element.getBoundingClientRect();
  const { left, top, right, bottom } = box;
  const inner = getFocusableEls(element)[0]?.getBoundingClientRect();
  return { left, top, right, bottom: inner && !isLine(box, inner) ? Math.max(inner.top, top + 1) : bottom };
}

/** To the sides, a line that the focus is in ends where its first button begins. */
export function labelBox(element: Element): Box {
  const box = element.getBoundingClientRect();
  const inner = getFocusableEls(element)[0]?.getBoundingClientRect();
  const reachable = reachableBox(element);
  return inner && isLine(box, inner)
    ? { ...reachable, right: Math.max(inner.left, box.left + 1) }
    : reachable;
}

const everywhere: Box = { left: -Infinity, top: -Infinity, right: Infinity, bottom: Infinity };

/** Measures what can be seen of an element: areas that scroll inside the root hide the rest. */
export function visibleBoxes(root: Element): (element: Element, box: Box) => Box {
  const areas = new Map<Element, Box>([[root, everywhere]]);
  const areaIn = (element: Element | null): Box => {
    if (!element) return everywhere;
    const known = areas.get(element);
    if (known) return known;
    const around = areaIn(element.parentElement);
    const isOpen = getComputedStyle(element).overflow === 'visible';
    const area = isOpen ? around : limited(element.getBoundingClientRect(), around);
    areas.set(element, area);
    return area;
  };
  return (element, box) => limited(box, areaIn(element.parentElement));
}

/** The outermost control around an element that the way does not start in. */
export function tileOf(element: Element, from: Element): Element {
  const around = element.parentElement?.closest('.focusable');
  return around && !around.contains(from) ? tileOf(around, from) : element;
}
