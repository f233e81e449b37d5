import { clamp } from '../utils/numbers.ts';
import { getFocusableEls } from './focus.ts';

export type Box = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;

/** Cuts off what lies outside the area. */
const clip = ({ left, top, right, bottom }: Box, area: Box): Box => ({
  left: clamp(left, area.left, area.right),
  top: clamp(top, area.top, area.bottom),
  right: clamp(right, area.left, area.right),
  bottom: clamp(bottom, area.top, area.bottom),
});

/** A row has a label with a button or two beside it. A tile is taller, and has its controls below a heading. */
const isRow = (box: DOMRect, firstButton: DOMRect): boolean => box.height < 4 * firstButton.height;

const firstButtonBox = (element: Element): DOMRect | undefined =>
  getFocusableEls(element)[0]?.getBoundingClientRect();

/** The part of a control where a move can land: of a tile with controls inside, only the heading above them. */
export function targetBox(element: Element): Box {
  const box = element.getBoundingClientRect();
  const { left, top, right, bottom } = box;
  const firstButton = firstButtonBox(element);
  const isTile = firstButton && !isRow(box, firstButton);
  return { left, top, right, bottom: isTile ? Math.max(firstButton.top, top + 1) : bottom };
}

/** Like `targetBox`, but of a row only its label, so that horizontal moves can go from its buttons to the row. */
export function labelBox(element: Element): Box {
  const box = element.getBoundingClientRect();
  const firstButton = firstButtonBox(element);
  const target = targetBox(element);
  return firstButton && isRow(box, firstButton)
    ? { ...target, right: Math.max(firstButton.left, box.left + 1) }
    : target;
}

const unlimited: Box = { left: -Infinity, top: -Infinity, right: Infinity, bottom: Infinity };

/** Returns a function that cuts off what scroll areas inside the root hide of an element's box. */
export function visiblePartWithin(root: Element): (element: Element, box: Box) => Box {
  /** Where the contents of each element are visible. Stored, as many elements have the same ancestors. */
  const visibleAreas = new Map<Element, Box>([[root, unlimited]]);
  const visibleAreaOf = (container: Element | null): Box => {
    if (!container) return unlimited;
    const knownArea = visibleAreas.get(container);
    if (knownArea) return knownArea;
    const outerArea = visibleAreaOf(container.parentElement);
    const showsOverflow = getComputedStyle(container).overflow === 'visible';
    const area = showsOverflow ? outerArea : clip(container.getBoundingClientRect(), outerArea);
    visibleAreas.set(container, area);
    return area;
  };
  return (element, box) => clip(box, visibleAreaOf(element.parentElement));
}

/** The outermost control that contains the element, but not the start of the move. Without one, the element itself. */
export function tileOf(element: Element, start: Element): Element {
  const container = element.parentElement?.closest('.focusable');
  return container && !container.contains(start) ? tileOf(container, start) : element;
}
